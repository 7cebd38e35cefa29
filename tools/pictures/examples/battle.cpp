// Examples of windows that open over a battle.
#include "game/scenes/scene_fight.h"
#include "game/screens/battle/ui_battle.h"
#include "game/screens/battle/ui_dead.h"
#include "game/screens/battle/ui_debug_skills.h"
#include "game/screens/battle/ui_floating_skill_tips.h"
#include "game/screens/battle/ui_floating_skill_tree.h"
#include "game/screens/battle/ui_mission.h"
#include "game/screens/battle/ui_mission_end.h"
#include "game/screens/battle/ui_mission_word_panel.h"
#include "game/screens/battle/ui_notice.h"
#include "game/screens/battle/ui_pause.h"
#include "game/screens/battle/ui_screen_blood.h"
#include "game/screens/battle/ui_skill_select.h"
#include "game/screens/battle/ui_skill_select_first.h"
#include "game/screens/battle/ui_skill_select_full_mode.h"
#include "game/shell/g.h"
#include "game/shell/x_platform.h"
#include "tools/pictures/examples/examples.h"

namespace {

// Returns a fight in the middle of a mission, with some skills. It is never destroyed, so that windows can keep using
// it.
std::shared_ptr<SceneFight> createFight(EChallengeType type = EChallengeType::None, int difficult = 1) {
  // The type and difficulty vary by example, while the rest is fixed, so pictures of different
  // modes can be compared.
  const auto data = std::make_shared<FightStruct>();
  data->Type = type;
  data->Difficult = difficult;
  data->MissionId = 5;
  data->MissionWords = {1, 2, 3, 4};
  data->FreeReroll = data->AdReroll = 2;
  data->PlayerProps.UseChrId = 601;
  // Only an expedition gives the character a Weak value, 0.12; in other modes it is 0. The id 601
  // is the same in PlayerProps, ChrList and RuntimeChr, and the skill windows below pass it too.
  data->ChrList = {{.ChrId = 601, .Weak = type == EChallengeType::Expedition ? 0.12f : 0.0f}};
  data->Runtime.Kills = 252;
  data->Runtime.DailyBox = 2;
  data->Runtime.RuntimeChr = {{.ChrId = 601, .List = {2211, 2212, 2213, 2215, 2411, 2412, 2414, 2311, 2312, 2321}}};
  // The static list holds one reference to each fight until the program ends. Each call adds a new
  // fight, so examples don't share state.
  static std::vector<std::shared_ptr<SceneFight>> all;
  return all.emplace_back(std::make_shared<SceneFight>(data, std::make_shared<FightTempData>()));
}

// Fills the display with fixed numbers instead of reading them from the fight. For example, it
// shows 212 kills although createFight sets 252. The fight itself decides only which parts appear.
void showHud(const std::shared_ptr<SceneFight>& fight) {
  const auto controls = UIBattle::Show();
  controls->InitSkill(1, "g-lantern-flame");
  const auto hud = UIMission::Show(fight);
  // True for the hard mission as well, since that differs only in difficulty and its type is still
  // None.
  const bool isMission = fight->ChallengeType() == EChallengeType::None;
  hud->UpdateExp(7, 0.55f, 24, 44);
  hud->UpdateKillCount(212);
  hud->UpdateGold(128);
  hud->UpdateHp(3, 4, 1);
  hud->UpdateShield(isMission ? 1 : 0, 1, 12.5f);
  hud->ActiveFireKill();
  hud->UpdateFireKillTxt(7, 20);
  // Endless fights have their own timer call. The others share one, whose last argument is true
  // only for slimes.
  if (fight->ChallengeType() == EChallengeType::Endless) hud->UpdateTimerEndless(160, 300);
  else hud->UpdateMissionTimer(120, 200, fight->ChallengeType() == EChallengeType::Slime);
  hud->UpdateSkillDebrisIcon(2411, {.needCount = 3, .currCount = 2});
  // Ordinary missions end here. The other types also get the manual shield, the blood kill counter
  // and a skill cooldown.
  if (isMission) return;
  hud->UpdateManualShield(0, 1, 3);
  hud->ActiveBloodKill();
  hud->UpdateBloodKillTxt(30, 50);
  controls->SetSkillCD(6, 10);
}

} // namespace

EXAMPLE("UIMission", [] { showHud(createFight()); })
EXAMPLE("UIBattle", [] {
  // Shows the controls alone, without a fight or the mission display, so that the movement hint
  // can be seen.
  const auto controls = UIBattle::Show();
  controls->InitSkill(1, "g-lantern-flame");
  controls->ShowMoveHint();
})
EXAMPLE("UIMission hard", [] { showHud(createFight(EChallengeType::None, 2)); })
EXAMPLE("UIMission slimes", [] { showHud(createFight(EChallengeType::Slime)); })
EXAMPLE("UIMission expedition", [] { showHud(createFight(EChallengeType::Expedition, 4)); })
EXAMPLE("UIMission daily", [] {
  // The display opens first and the notice after it, as when a boss appears during a running
  // fight.
  showHud(createFight(EChallengeType::Daily));
  UINotice::Show(G::R("首领来袭"));
})
EXAMPLE("UIMission endless", [] { showHud(createFight(EChallengeType::Endless, 3)); })
EXAMPLE("UIMissionWordPanel", [] { UIMissionWordPanel::Show({21, 22, 25, 1, 5, 6}); })
EXAMPLE("UIScreenBlood", [] { UIScreenBlood::Show()->onHit(); })
EXAMPLE("UIPause", [] { UIPause::Show(createFight(), false); })
EXAMPLE("UIPause to read", [] { UIPause::Show(createFight(), true); })
EXAMPLE("UIDead", [] { UIDead::Show(createFight(), 1); })
EXAMPLE("UIMissionEnd", [] {
  // A won mission with four rewards. The lost one below has a single reward, and the daily one has
  // an empty list.
  UIMissionEnd::Show(true, EChallengeType::None, createFight(), {{0, 2, 800}, {0, 4, 30}, {0, 10, 11}, {0, 5, 1}});
})
EXAMPLE("UIMissionEnd lost", [] { UIMissionEnd::Show(false, EChallengeType::None, createFight(), {{0, 2, 120}}); })
EXAMPLE("UIMissionEnd daily",
        [] { UIMissionEnd::Show(true, EChallengeType::Daily, createFight(EChallengeType::Daily), {}); })
EXAMPLE("UIMissionEnd endless", [] {
  // The difficulty stays at its default of 1 here, while the endless display above uses 3.
  UIMissionEnd::Show(true, EChallengeType::Endless, createFight(EChallengeType::Endless), {{0, 2, 800}, {0, 4, 30}});
})
EXAMPLE("UISkillSelect", [] { UISkillSelect::Show(createFight(), {2221, 2322, 2416}, 601, 2, 2); })
EXAMPLE("UISkillSelect paid", [] { UISkillSelect::Show(createFight(), {2221, 2322, 2416}, 601, 0, 1); })
EXAMPLE("UISkillSelectFirst", [] {
  UISkillSelectFirst::Show(createFight(), 601, {2211, 2321}, {2311, 2312, 2313, 2315}, 2);
})
EXAMPLE("UISkillSelectFullMode", [] {
  // Two groups of four skills each, where the first-choice window above takes a pair and one group
  // of four.
  UISkillSelectFullMode::Show(createFight(), {{2311, 2312, 2313, 2315}, {2211, 2212, 2214, 2216}}, 601, 0, 0);
})
EXAMPLE("UIFloatingSkillTips", [] { UIFloatingSkillTips::Show(2213); })
EXAMPLE("UIFloatingSkillTree", [] { UIFloatingSkillTree::Show(21); })
EXAMPLE("UIDebugSkill", [] {
  // The platform is global and is not restored here, so it must be set before Show and remains set
  // afterwards.
  XPlatform::Platform = XPlatform::EPlatform::Developer;
  UIDebugRuntimeSkills::Show({{601, 2211}, {601, 2212}, {602, 2311}});
})
