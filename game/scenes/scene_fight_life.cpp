// SceneFight: death and revival of the hero, and saving and resuming a battle.
#include "engine/base/maths.h"
#include "engine/base/text.h"
#include "game/combat/presentation/fight.h"
#include "game/meta/data/saved_fight.h"
#include "game/meta/progression/logger.h"
#include "game/meta/progression/stage_system.h"
#include "game/meta/progression/task_system.h"
#include "game/meta/shop/vip_system.h"
#include "game/scenes/scene_fight.h"
#include "game/shell/battle_event_center.h"
#include "game/shell/dbg.h"
#include "game/shell/pause_helper.h"
#include "game/shell/sound.h"

#include <algorithm>
#include <array>
#include <span>

using namespace engine;

namespace {

constexpr float kSaveInterval = 30;    // seconds of battle
constexpr int kSkillEffectFrames = 20; // battle frames after which a new skill has certainly taken effect

bool convertsHeartsToExtra(int skillId) {
  const SkillDeploy& skill = *SkillDeploy::GetDeploy(skillId);
  const std::array actions{skill.End_1, skill.End_2, skill.End_3, skill.End_4, skill.End_5, skill.End_6};
  return std::ranges::count(actions, ESkillAction::HeartToBlack) > 0;
}

// Sets the recorded hearts to those after a revive. Must match PlayerReviveSystem, which revives the hero in the
// battle.
void restoreHp(RuntimeChr& hero, const FightChrData& heroAtStart, int extraHearts) {
  if (std::ranges::any_of(heroAtStart.Skills, convertsHeartsToExtra)) {
    hero.CurHp = hero.MaxHp = 0;
    hero.ExtraHp = toInt(heroAtStart.Props.MaxHp) + extraHearts;
  } else if (hero.MaxHp > 0) {
    hero.CurHp = hero.MaxHp += extraHearts;
  }
}

} // namespace

// ---- saving

// Doesn't save while a boss is alive, so that a resumed battle repeats the boss fight from its beginning.
Task<> SceneFight::SaveFight() {
  if (!CanSave()) co_return;
  BattleEventCenter::RequestMonsterList();
  co_await frames(1); // the battle answers within a frame
  if (!CanSave()) co_return;
  m_tempData->enemies = DataTransfer::RuntimeEnemies;
  m_tempData->totalDropExp = DataTransfer::TotalDropExp;
  m_tempData->totalDropGold = DataTransfer::TotalDropGold;
  m_tempData->lyingExp = DataTransfer::UncollectedExp;
  m_tempData->lyingGold = DataTransfer::UncollectedGold;
  m_tempData->killBoss = DataTransfer::KillBoss;
  StoreHp();
  StoreChoices();
  Dbg::LogWarning(
      formatText("start save fight, exp:{0} gold {1}", m_tempData->totalDropExp, m_tempData->totalDropGold));
  Lobby::Fight::SetData(m_data, m_tempData);
}

void SceneFight::UpdateSave(float deltaTime) {
  if (PauseHelper::isPausing()) return;
  m_saveTimer += deltaTime;
  if (m_saveTimer < kSaveInterval) return;
  m_saveTimer = 0;
  SaveFight();
}

void SceneFight::StoreHp() {
  if (m_hpRestorePending || m_hpReportDelay > 0) return;
  RuntimeChr& hero = GetRuntimeChr(CurrChrId());
  hero.CurHp = m_curHp;
  hero.MaxHp = m_maxHp;
  hero.ExtraHp = m_extraHp;
  hero.Fresh = 0;
}

// Stores the current hearts before a new skill or a revive changes them, because the battle reports the change only
// some frames later. A save in between contains the old hearts. When it is resumed, the hearts are restored first, and
// then the last `Fresh` skills are added again, with their effect on the hearts.
void SceneFight::DelayHpSave() {
  StoreHp();
  m_hpReportDelay = kSkillEffectFrames;
}

// Counts down the delay that DelayHpSave has started. Pauses while the hero is dead, because skills have no effect
// then.
void SceneFight::UpdateHpReportDelay() {
  if (m_hpReportDelay == 0 || PauseHelper::isPausing() || m_runtime().IsDead) return;
  if (--m_hpReportDelay == 0 && GetRuntimeChr(CurrChrId()).Fresh > 0) SaveFight();
}

// Saves the queued choices of skills. The levels that earned them are already saved, so a resumed battle wouldn't offer
// them again. Skips the choice before the battle, because a resumed battle repeats it.
void SceneFight::StoreChoices() {
  FightRuntime& runtime = m_data->Runtime;
  runtime.Choices.clear();
  for (const UIStack& entry : m_uiStack)
    if (entry.type == EUIStack::LevelUp) runtime.Choices.push_back({ESkillChoice::Level, entry.param});
    else if (entry.type == EUIStack::ChooseFullSkill && runtime.FirstSelected)
      runtime.Choices.push_back({ESkillChoice::Series, entry.param});
}

// ---- resuming

// Restores the skills, the level, the hearts and the open choices of a saved battle.
void SceneFight::RecoveryRuntime() {
  FightRuntime& runtime = m_data->Runtime;
  for (const RuntimeChr& hero : runtime.RuntimeChr) {
    const int skillsAfterHpSave = hero.ChrId == CurrChrId() ? hero.Fresh : 0;
    for (const int skill : std::span(hero.List).first(hero.List.size() - skillsAfterHpSave))
      BattleEventCenter::AddSkill(skill, hero.ChrId);
  }
  // Repeats the level-ups, because some skills have an effect at each level-up.
  for (int level = GetLevelAndProgress(GetRuntimeChr(CurrChrId()).Exp).level; level > 1; --level)
    BattleEventCenter::UpgradeLevel(true);

  m_hpRestorePending = true;
  for (const EarnedSkillChoice& choice : std::exchange(runtime.Choices, {})) AddChoice(choice);
  if (!m_data->FromResume) return void(ResetPlayerHp());
  // Opens the boxes that killed bosses had dropped, but that the hero had not picked up before the save.
  if (ChallengeType() == EChallengeType::Daily)
    for (int box = runtime.DailyBox + 1; box <= m_tempData->killBoss; ++box) OpenDailyBox(box);
  const RuntimeChr& hero = GetRuntimeChr(CurrChrId());
  const bool savedWithoutHearts = hero.MaxHp > 0 && hero.CurHp + hero.ExtraHp <= 0;
  if (!runtime.IsDead && !savedWithoutHearts) return void(ResetPlayerHp());
  // the hero was dead in the save, but the resumed battle starts with a living one: pauses it until the player has
  // decided about the revive
  PauseHelper::Pause("DoPlayerDead");
  m_uiStack.push_back({EUIStack::Dead, 1, 1});
}

// Sends the saved hearts to the resumed battle. Waits first until the older skills have taken effect, because some of
// them add hearts that the saved number already includes. Then sends the skills that were learned after the hearts were
// stored (`Fresh`).
Task<> SceneFight::ResetPlayerHp() {
  for (int frame = 0; frame < kSkillEffectFrames; frame += !PauseHelper::isPausing()) co_await frames(1);
  const RuntimeChr& hero = GetRuntimeChr(CurrChrId());
  const bool hasSavedHp = hero.CurHp + hero.ExtraHp > 0;
  if (hasSavedHp) {
    const auto toFloat = [](int value) { return static_cast<float>(value); };
    DataTransfer::ToBattleEvents.push_back(
        {EEventCommand::ResetHp, toFloat(hero.CurHp), toFloat(hero.MaxHp), toFloat(hero.ExtraHp)});
  }
  for (const int skill : std::span(hero.List).last(hero.Fresh)) BattleEventCenter::AddSkill(skill, hero.ChrId);
  if (hasSavedHp || hero.Fresh > 0) m_hpReportDelay = kSkillEffectFrames;
  m_hpRestorePending = false;
}

// ---- death

// Queues the revive window. It opens after the skill choices that are already in the queue. Also ends the delay of
// DelayHpSave, because skills don't change the hearts of a dead hero.
void SceneFight::OnHeroDead() {
  LogFirstFight("dead");
  m_data->Runtime.IsDead = true;
  m_hpReportDelay = 0;
  m_uiStack.push_back({EUIStack::Dead, 1, 0});
}

// `resumed`: the fight was saved while the hero was dead.
Task<> SceneFight::DoPlayerDead(float delay, bool resumed) {
  FightRuntime& runtime = m_data->Runtime;
  if (!resumed) {
    ++runtime.DeadCt;
    SaveFight();
  }
  co_await wait(delay);
  if (won() || m_bMissionEnd) co_return; // the battle was won meanwhile
  if (!CheckCanRevive()) co_return m_uiStack.push_back({EUIStack::MissionEnd, 0, 0});

  const ScopedPause pause("DoPlayerDead");
  Sound::PauseMusic(true);
  if (co_await FightScreens::Dead(self(), m_data->ReviveTotal - runtime.RevCt)) {
    LogFirstFight("revive");
    DoPlayerRevive(resumed);
  } else {
    m_uiStack.push_back({EUIStack::MissionEnd, 0, 0});
  }
}

void SceneFight::DoPlayerRevive(bool resumed) {
  const int extraHearts = VipSystem::CheckHasPermission(EVipPermission::ReviveCount) ? 1 : 0;
  DelayHpSave();
  restoreHp(GetRuntimeChr(CurrChrId()), *CurrChr(), extraHearts);
  if (resumed) ResetPlayerHp();
  else BattleEventCenter::Revive(extraHearts);
  Sound::PauseMusic(false);
  m_data->Runtime.IsDead = false;
  ++m_data->Runtime.RevCt;
  TaskSystem::OnTaskEvent(ETaskCondition::Revive, 1);
  SaveFight();
}

// ---- log of a new player's first battle

// Logs an event of a new player's first battle. `act` is the event's name, for example "dead".
void SceneFight::LogFirstFight(std::string_view act) {
  if (StageSystem::PassFirst()) return;
  Lobby::Logger::LogFirstFight(act, SpendTime(), Combat::Fight::GetFps(), HeroItemId(), GunItemId(),
                               GetChrLearnSkillList(CurrChrId()));
}

// Logs the end of each of the first four minutes.
void SceneFight::UpdateFirstFightLog() {
  const int minute = std::min(SpendTime() / 60, 4);
  if (minute <= m_loggedMinute) return;
  m_loggedMinute = minute;
  LogFirstFight("step" + std::to_string(minute));
}
