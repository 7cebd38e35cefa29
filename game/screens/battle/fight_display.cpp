// Forwards events of the running battle to its windows: the head-up display, the controls and the flash when the hero
// is hit.
#include "engine/base/maths.h"
#include "engine/draw/pages.h"
#include "engine/scene/template.h"
#include "game/meta/data/hero_tables.h"
#include "game/meta/progression/stage_system.h"
#include "game/scenes/scene_fight.h"
#include "game/screens/battle/ui_battle.h"
#include "game/screens/battle/ui_mission.h"
#include "game/screens/battle/ui_notice.h"
#include "game/screens/battle/ui_screen_blood.h"
#include "game/shell/g.h"
#include "game/shell/hook.h"

using namespace engine;

namespace {

// Keeps the pictures of the result window loaded from the victory on, or its background would be black at first. Marks
// them as used in each frame, because closing a window evicts all pictures that are not visible.
Task<> keepResultPicturesLoaded(std::shared_ptr<UIMission> hud, bool isEndless) {
  // `hud` is passed by value so that this coroutine shares ownership and can still read `disposed`
  // after each wait. The loop ends once that window is disposed.
  const Node victoryTitle = Templates::prototype("UI/Battle/UIMissionEnd").find("TitleSuccess");
  for (; !hud->disposed; co_await frames(1)) {
    PicturePages::preload(victoryTitle);
    if (isEndless) PicturePages::preload(victoryTitle.find("Night"));
  }
}

// Translates battle events into calls on three windows. It is created through the hook below,
// opens the windows itself and then stays passive: the battle calls OnEvent and Refresh.
class Display : public FightDisplay {
public:
  explicit Display(const FightScreens::Fight& fight)
      : fight_(*fight), controls_(UIBattle::Show()), hud_(UIMission::Show(fight)), hitFlash_(UIScreenBlood::Show()) {
    // Events report only what happens from now on, so the skill, experience, shards, gold and
    // kills are fetched once here.
    ShowHeroSkill();
    if (!StageSystem::PassFirst()) controls_->ShowMoveHint();
    Refresh();
    hud_->UpdateGold(fight_.m_runtime().PickGold);
    hud_->UpdateKillCount(fight_.m_runtime().Kills);
  }
  ~Display() override { hitFlash_->close(); } // its layer is not cleared when the scene changes

  void OnEvent(const EventData& event) override;
  void Refresh() override;

private:
  void ShowHeroSkill();
  void ShowNotice(EBattleNotice notice);
  void ShowTime(float spent, float total);
  void ShowManualShield();

  SceneFight& fight_; // owns this object
  std::shared_ptr<UIBattle> controls_;
  std::shared_ptr<UIMission> hud_;
  std::shared_ptr<UIScreenBlood> hitFlash_;
  // Last values from SyncPlayerHp and SyncPlayerShield. The manual shield display needs both, but
  // each event brings only its own part, so the other is remembered here.
  int hp_ = 0, shield_ = 0, maxShield_ = 0;
};

HOOK(FightScreens::Display, [](const FightScreens::Fight& fight) { return std::make_unique<Display>(fight); })

void Display::OnEvent(const EventData& event) {
  using enum EEventCommand;
  // Whole numbers for the cases that need them. Time, cool-down and shield read the parameters
  // directly and so keep their fractions.
  const int first = toInt(event.Param1), second = toInt(event.Param2), third = toInt(event.Param3);
  switch (event.Command) {
  case UI_GetSkillDebris: return Refresh();
  case AddGold: return hud_->UpdateGold(fight_.m_runtime().PickGold);
  case KillCount: return hud_->UpdateKillCount(fight_.m_runtime().Kills);
  case BattleNotice: return ShowNotice(static_cast<EBattleNotice>(first));
  case SyncGlobalTime: return ShowTime(event.Param1, event.Param2);
  case SyncPlayerHp:
    // The value has to be stored before ShowManualShield runs, as that method takes it from the
    // field. The same holds for the shield below.
    hp_ = first;
    hud_->UpdateHp(first, second, third);
    return ShowManualShield();
  case SyncPlayerShield:
    shield_ = first, maxShield_ = second;
    hud_->UpdateShield(event.Param1, event.Param2, event.Param3);
    return ShowManualShield();
  case ShieldTimerAdd: return hud_->DoShieldTimerEffect();
  case PlayerHit: return hitFlash_->onHit();
  case SetSkillCd: return controls_->SetSkillCD(event.Param1, event.Param2);
  case SetSkillCdAuto: return controls_->SetSkillCDAuto(event.Param1, event.Param2);
  case AddSkillLayerIcon: return hud_->AddHeroSkillStatusIcon(first);
  case UpdateFireKill: hud_->ActiveFireKill(); return hud_->UpdateFireKillTxt(first, second);
  case UpdateBloodKill: hud_->ActiveBloodKill(); return hud_->UpdateBloodKillTxt(first, second);
  default: return;
  }
}

void Display::Refresh() {
  // The level is derived from the current hero's experience on each call. If he has gained shards,
  // their icons are updated in the same pass; icons of skills that are not in the list are left
  // alone.
  const int exp = fight_.GetRuntimeChr(fight_.CurrChrId()).Exp;
  const BattleLevel battleLevel = fight_.GetLevelAndProgress(exp);
  hud_->UpdateExp(battleLevel.level, battleLevel.percent, exp, battleLevel.nextLevelNeed);
  for (const SkillDebrisData& shards : fight_.m_runtime().SkillDebrisList)
    hud_->UpdateSkillDebrisIcon(shards.skillId, shards);
}

// Manual skills have a button, automatic ones only show their cool-down.
void Display::ShowHeroSkill() {
  // A manual skill takes precedence: with MSkill 12 and ASkill 34, skill 12 gets a button. ASkill
  // is used only if MSkill is not above 0. Without a hero or a table row nothing is initialised,
  // and the skill button stays hidden as UIBattle::Bind left it.
  const FightChrData* hero = fight_.CurrChr();
  const HeroSkillDeploy* skill =
      hero ? HeroSkillDeploy::GetDeploy(hero->MSkill > 0 ? hero->MSkill : hero->ASkill) : nullptr;
  if (!skill) return;
  if (hero->MSkill > 0) controls_->InitSkill(skill->SkillId, skill->Icon);
  else controls_->InitAutoSkill(skill->SkillId, skill->Icon);
}

void Display::ShowNotice(EBattleNotice notice) {
  switch (notice) {
  case EBattleNotice::Boss: return UINotice::Show(G::R("首领来袭"));
  case EBattleNotice::Elite: return UINotice::Show(G::R("精英来袭"));
  case EBattleNotice::LargeEnemies: return UINotice::Show(G::R("大量怪物来袭"));
  case EBattleNotice::TimeOver: return UINotice::Show(G::R("时间到"));
  case EBattleNotice::Sunrise:
    // Sunrise shows no notice. It starts a coroutine that runs on after this call and therefore
    // receives its own reference to the window.
    keepResultPicturesLoaded(hud_, fight_.ChallengeType() == EChallengeType::Endless);
    return;
  }
}

void Display::ShowTime(float spent, float total) {
  const EChallengeType type = fight_.ChallengeType();
  // An endless battle updates its timer even with a total of 0. In the other types a total of 0
  // leaves the timer untouched.
  if (type == EChallengeType::Endless) return hud_->UpdateTimerEndless(spent, total);
  if (total > 0) hud_->UpdateMissionTimer(spent, total, type == EChallengeType::Slime);
}

void Display::ShowManualShield() {
  // Called after changes of health and of shield, but without effect unless the summed
  // ManualShield parameter is above 0.
  if (fight_.GetSumWordParam(EWordKey::ManualShield) > 0) hud_->UpdateManualShield(shield_, maxShield_, hp_);
}

} // namespace
