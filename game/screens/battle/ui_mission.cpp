/*
 * Displays the state of a running battle. Most numbers reported through the Update methods are
 * only stored as the latest value, and OnUpdate writes a text or rebuilds the hearts when that
 * value differs from the one shown. Sliders, visibility and the skill icons change at once.
 * OnAwake picks the progress bar and clock text that fit the challenge type, and the later methods
 * use them without asking again. The battle is held by a weak pointer, so the code that needs it
 * later locks it first and does nothing once it is gone.
 */
#include "game/screens/battle/ui_mission.h"

#include "engine/base/maths.h"
#include "engine/base/text.h"
#include "game/meta/data/fight.h"
#include "game/meta/data/hero_tables.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/data/module.h"
#include "game/meta/progression/challenge_system.h"
#include "game/meta/progression/endless_system.h"
#include "game/meta/progression/stage_system.h"
#include "game/scenes/scene_fight.h"
#include "game/screens/battle/ui_mission_skill_status.h"
#include "game/screens/battle/ui_mission_word_panel.h"
#include "game/screens/battle/ui_pause.h"
#include "game/screens/city/ui_heart.h"
#include "game/shell/g.h"
#include "game/shell/time_utils.h"
#include "game/ui/formats/ui_helper.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/motion/tween_helper.h"

#include <algorithm>

using namespace engine;

WINDOW(UIMission, "UI/Battle/UIMission")

namespace {

// The module's number doubles as the id of an item row, whose name is used. A module without a row
// gives an empty name.
std::string nameOf(EModule module) {
  const ItemsDeploy* item = ItemsDeploy::GetDeploy(static_cast<int>(module));
  return item ? item->GetName() : "";
}

} // namespace

std::shared_ptr<UIMission> UIMission::Show(const std::shared_ptr<SceneFight>& fight) {
  return G::UIManager->ShowWindow<UIMission>(UILayer::main, fight);
}

void UIMission::Bind() {
  m_missionName = findText("MissionName");
  m_level = findSlider("Level");
  m_txtLevel = findText("Level/Badge/Txt");
  m_txtExp = findText("Level/Mask/Txt");
  m_hearts = findHorizontalLayoutGroup("Hearts");
  m_shield = findObject("Status/Shield");
  m_shieldWhole = findObject("Status/Shield/Shield");
  m_shieldBreak = findObject("Status/Shield/ShieldBreak");
  m_txtShield = findText("Status/Shield/txt");
  m_fireKill = findObject("Status/FireKill");
  m_txtFireKill = findText("Status/FireKill/txt");
  m_bloodKill = findObject("Status/BloodKill");
  m_txtBloodKill = findText("Status/BloodKill/txt");
  m_skillStatus = findObject("SkillStatus");
  m_txtKills = findText("RightTop/Kills/txt");
  m_txtGold = findText("RightTop/Gold/txt");
  m_btnManualShield = findButton("ManualShield");
  // Translating the format once here spares OnUpdate a lookup whenever the shield's time changes.
  m_secondsFormat = G::R("{0}秒");
}

void UIMission::OnAwake(const std::shared_ptr<SceneFight>& fight) {
  m_sceneFight = fight;
  // The progress bar of a daily challenge has marks for its bosses.
  const bool isDaily = fight->ChallengeType() == EChallengeType::Daily;
  // The two conditions mirror each other: this line hides the bar that doesn't fit the mode, and
  // the next one keeps the other in m_waveSlider.
  findSlider(isDaily ? "WaveSlider" : "WaveSlider_Boss3")->SetActive(false);
  m_waveSlider = findSlider(isDaily ? "WaveSlider_Boss3" : "WaveSlider");
  // The slime hunt has a countdown.
  const bool isSlimeHunt = fight->ChallengeType() == EChallengeType::Slime;
  findObject("Countdown")->SetActive(isSlimeHunt);
  // The plain time text starts hidden, and OnUpdate shows m_txtTime at the first clock value. In a
  // slime hunt that is the text inside Countdown, so the plain one stays hidden.
  findText("Time")->SetActive(false);
  m_txtTime = findText(isSlimeHunt ? "Countdown/Time" : "Time");
  for (const Ref<UIElement>& hidden : {m_shield, m_fireKill, m_bloodKill}) hidden->SetActive(false);
  m_waveSlider->SetActive(false);
  m_btnManualShield->SetActive(false);
  m_txtExp->setText("");

  // Wraps an action so that the battle is locked at the moment of the click. Capturing the shared
  // pointer instead would let this window keep the battle alive.
  const auto withFight = [this](auto action) {
    return [this, action] {
      if (const auto fight = m_sceneFight.lock()) action(fight);
    };
  };
  findButton("BtnPause")->clicks.set(withFight([](const auto& fight) { UIPause::Show(fight, false); }));
  m_btnManualShield->clicks.set(withFight([](const auto& fight) { fight->DoManualShield(); }));
  const Ref<UIButton> rulesButton = findButton("BtnWordInfo");
  rulesButton->SetActive(!fight->missionWords().empty());
  rulesButton->clicks.set(withFight([](const auto& fight) { UIMissionWordPanel::Show(fight->missionWords()); }));
  ShowName(*fight);
  ShowWeakness(fight->ChrWeak());
}

void UIMission::ShowName(const SceneFight& fight) {
  // The listed modes return with their own name. None leaves the switch and gets the name of its
  // difficulty, or an empty text on Normal.
  switch (fight.ChallengeType()) {
  case EChallengeType::Gold: return m_missionName->setText(nameOf(EModule::GoldChallenge));
  case EChallengeType::Book: return m_missionName->setText(nameOf(EModule::BookChallenge));
  case EChallengeType::Slime: return m_missionName->setText(nameOf(EModule::SlimeChallenge));
  case EChallengeType::Daily: return m_missionName->setText(nameOf(EModule::DailyChallenge));
  case EChallengeType::Endless: return m_missionName->setText(nameOf(EModule::Endless));
  case EChallengeType::Expedition: {
    const int region = ChallengeSystem::GetData(EChallengeType::Expedition).diff;
    return m_missionName->setText(nameOf(EModule::Expedition) + " · " + formatText(G::R("战区:{0}"), region));
  }
  case EChallengeType::None: break;
  }
  const auto difficult = static_cast<EDifficult>(fight.Difficult());
  m_missionName->setText(difficult == EDifficult::Normal ? "" : StageSystem::GetDiffName(difficult));
}

// For a weakness of 0.25 the title gets 0.25, but speed and damage get 0.25 / 1.25 = 0.2, because
// dividing by 1.25 leaves 0.8 of the value.
void UIMission::ShowWeakness(float weakness) {
  findObject("Weak")->SetActive(weakness > 0);
  findText("Weak/title")->setText(formatText(G::R("疲劳度:{0}"), UIHelper::toPercent(weakness)));
  // the battle divides speed and damage by 1 + weakness
  const std::string reduction = UIHelper::toPercent(weakness / (1 + weakness));
  findText("Weak/speed")->setText(formatText(G::R("移动速度:-{0}"), reduction));
  findText("Weak/damage")->setText(formatText(G::R("伤害:-{0}"), reduction));
}

// ---- values reported by the battle

void UIMission::UpdateExp(int level, float progress, int cur, int need) {
  m_level->set(progress);
  m_levelNumber.latest = level;
  if (cur > 0 && need > 0) m_exp.latest = {cur, need};
}

// The bar and the clock exclude each other. With 50 of 60 s gone the countdown stores 10, and it
// stays at 0 once the time has run over. For the bar, totalTime must not be 0, as it is the
// divisor.
void UIMission::UpdateMissionTimer(float curTime, float totalTime, bool showTimer) {
  m_waveSlider->SetActive(!showTimer);
  if (!showTimer) return m_waveSlider->set(curTime / totalTime);
  m_clock.latest = {std::max(toInt(totalTime - curTime), 0), "mm:ss"};
}

// A stage of the endless mode ends only when its boss is killed. While the boss lives, the timer stops 30 s before the
// stage's full time.
void UIMission::UpdateTimerEndless(float curTime, float totalTime) {
  constexpr int kBossTime = 30;
  const auto fight = m_sceneFight.lock();
  if (!fight) return;
  m_waveSlider->SetActive(true);
  m_waveSlider->set(curTime / totalTime);
  const float stageTime = EndlessSystem::PerMissionSec;
  // After the boss is killed the stage counts in full, whatever curTime is.
  const float elapsed = fight->killBossCount() > 0 ? stageTime : std::min(curTime, stageTime - kBossTime);
  // Difficult() acts as the stage number, counted from 1, and each earlier stage adds its full
  // time. If a stage took 600 s, stage 3 at 200 s would give 200 + 2 * 600 = 1400 s, shown as
  // 00:23:20. With the boss alive its own part would stop at 570 s.
  m_clock.latest = {toInt(elapsed + static_cast<float>(fight->Difficult() - 1) * stageTime), "HH:mm:ss"};
}

void UIMission::UpdateShield(float cur, float max, float timer) {
  m_shield->SetActive(max > 0);
  // A maximum of 0 means that there is no shield, so the whole group stays hidden and the parts
  // inside it aren't touched.
  if (max <= 0) return;
  const bool broken = cur <= 0;
  m_shieldWhole->SetActive(!broken);
  m_shieldBreak->SetActive(broken);
  m_txtShield->SetActive(broken);
  // Rounding to tenths keeps the text from being rewritten for changes too small to see: 2.34 s is
  // stored as 23 and drawn as 2.3.
  if (broken) m_shieldTenths.latest = roundEven(timer * 10);
}

// A manual shield costs one heart, so the button is hidden at the last one.
void UIMission::UpdateManualShield(int curShield, int maxShield, int curHp) {
  m_btnManualShield->SetActive(maxShield > 0 && curHp > 1 && curShield == 0);
}

void UIMission::DoShieldTimerEffect() {
  constexpr vec4 kGreen{0, 1, 0, 1}, kWhite{1};
  // Stops a flash that is still running, in either half, because the callback stores the way back
  // to white in the same m_shieldTint. Otherwise two tweens could set the text's colour at the
  // same time.
  m_shieldTint.kill();
  m_shieldTint = TweenHelper::DoColor(m_txtShield, kGreen, 0.1f, {.onComplete = [=, this] {
                                        m_shieldTint = TweenHelper::DoColor(m_txtShield, kWhite, 0.1f);
                                      }});
}

// ---- skill icons with a count

std::shared_ptr<UIMissionSkillStatus> UIMission::FindStatusIcon(int skillId) const {
  // Both methods that add icons search here first, so a skill id has at most one icon.
  const auto found =
      std::ranges::find_if(m_skillStatusIcons, [&](const auto& icon) { return icon->SkillId == skillId; });
  return found == m_skillStatusIcons.end() ? nullptr : *found;
}

// The first call for a skill creates its icon, and later calls add 1 to it. A skill without a row
// in HeroSkillDeploy gets no icon.
void UIMission::AddHeroSkillStatusIcon(int skillId) {
  if (const auto status = FindStatusIcon(skillId)) return status->AddCount(1);
  if (const HeroSkillDeploy* skill = HeroSkillDeploy::GetDeployBySkillId(skillId))
    m_skillStatusIcons.push_back(UIMissionSkillStatus::Create(m_skillStatus->node, skillId, skill->Icon));
}

void UIMission::UpdateSkillDebrisIcon(int skillId, const SkillDebrisData& data) {
  auto status = FindStatusIcon(skillId);
  if (!status) {
    const SkillSelectDeploy* skill = SkillSelectDeploy::GetDeploy(skillId);
    if (!skill) return;
    status = m_skillStatusIcons.emplace_back(UIMissionSkillStatus::Create(m_skillStatus->node, skillId, skill->icon));
  }
  status->SetText(formatText("{0}/{1}", data.currCount, data.needCount));
}

// ---- drawing, once per frame

void UIMission::OnUpdate(float) {
  // A value that was never reported equals its empty shown copy, so its text isn't touched. If 10,
  // 20 and 30 gold are reported between two frames, the text is written once, for 30.
  if (const int* gold = m_gold.takeChange()) m_txtGold->setText(UIHelper::doTransNumTo_K_M(*gold));
  if (const int* kills = m_killCount.takeChange()) m_txtKills->setText(UIHelper::doTransNumTo_K_M(*kills));
  if (const Count* fire = m_fireKills.takeChange()) m_txtFireKill->setText(formatText("{0}/{1}", fire->cur, fire->max));
  if (const Count* blood = m_bloodKills.takeChange())
    m_txtBloodKill->setText(formatText("{0}/{1}", blood->cur, blood->max));
  if (const int* tenths = m_shieldTenths.takeChange())
    m_txtShield->setText(formatText(m_secondsFormat, Numbers::toFixed(*tenths / 10.0, 1)));
  if (const Hp* hp = m_hp.takeChange()) ShowHearts(*hp);
  if (const Clock* clock = m_clock.takeChange()) {
    m_txtTime->SetActive(true);
    m_txtTime->setText(TimeUtils::FormatTime(clock->seconds, clock->format));
  }
  if (const int* level = m_levelNumber.takeChange()) m_txtLevel->setText(toText(*level));
  if (const Count* exp = m_exp.takeChange())
    m_txtExp->setText(UIHelper::doTransNumTo_K_M(exp->cur) + "/" + UIHelper::doTransNumTo_K_M(exp->max));
}

void UIMission::ShowHearts(const Hp& hp) {
  // The row is rebuilt from nothing in the order full, empty, extra: curr 2, max 3 and extra 1
  // give two full hearts, one empty and one extra. The gap is set last because it depends on the
  // final number of icons.
  for (const auto& heart : _hpIcons) heart->close();
  _hpIcons.clear();
  const auto addHearts = [&](int count, bool isEmpty, bool isExtra) {
    for (int i = 0; i < count; ++i) _hpIcons.push_back(UIHeart::Create(m_hearts->node, isEmpty, isExtra));
  };
  addHearts(hp.curr, false, false);
  addHearts(hp.max - hp.curr, true, false);
  addHearts(hp.extra, false, true);
  KeepHeartsTogether();
}

// Reduces the gap between many hearts, so that they stay on their background.
void UIMission::KeepHeartsTogether() const {
  constexpr float kGap = 6;
  // A single heart has no gap, and the division below would be by 0.
  if (_hpIcons.size() < 2) return;
  const auto count = static_cast<float>(_hpIcons.size());
  // Ten hearts 40 wide in a row of 418 leave 18, which makes nine gaps of 2. Five hearts would
  // leave 218 / 4 = 54.5, which is capped at 6. If the hearts are wider than the row, the gap
  // turns negative and they overlap.
  const float freeWidth = m_hearts->node.width() - count * _hpIcons[0]->root->node.width();
  m_hearts->setGap(vec2(std::min(kGap, freeWidth / (count - 1))));
}
