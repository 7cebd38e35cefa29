// Examples of the main city with its battle page, and of windows that open from there.
#include "game/meta/data/module.h"
#include "game/meta/data/player.h"
#include "game/meta/progression/player_system.h"
#include "game/meta/progression/stage_system.h"
#include "game/screens/city/ui_buy_power.h"
#include "game/screens/city/ui_difficult_select.h"
#include "game/screens/city/ui_fight.h"
#include "game/screens/city/ui_floating_tips_power.h"
#include "game/screens/city/ui_level_up.h"
#include "game/screens/city/ui_main_city.h"
#include "tools/pictures/examples/examples.h"
#include "tools/pictures/examples/player.h"

namespace {

// Returns the battle page so that examples can call it further. The cast is unchecked and relies
// on the view of EModule::Battle being a UIFight.
std::shared_ptr<UIFight> openCity() {
  pictures::createPlayer();
  const auto city = UIMainCity::Show();
  city->SwitchToTab(EModule::Battle);
  return std::static_pointer_cast<UIFight>(city->GetViewByModule(EModule::Battle));
}

} // namespace

EXAMPLE("UIMainCity", [] { openCity(); })
EXAMPLE("UIMainCity new", [] {
  // Bypasses createPlayer to show a beginner, whose only recorded stage is the first mission,
  // passed on normal.
  Player::m_data = PlayerSystem::Create();
  PlayerSystem::LoginFixData();
  StageSystem::RecordStageInfo(StageSystem::FIRST_MISSION_ID, true, 300, EDifficult::Normal);
  UIMainCity::Show();
})
EXAMPLE("UIMainCity menu", [] { openCity()->ShowExtraPanel(); })
EXAMPLE("UIMainCity passed", [] { openCity()->DelaySwitchToIdx(true, 1); })
EXAMPLE("UIMainCity reward", [] {
  pictures::createPlayer();
  // Changed before the city opens, so that the page is built with this flag. The record of stage
  // 202 must exist, because the pointer is used unchecked.
  StageSystem::GetStageInfo(202, EDifficult::Normal)->bFirst = false;
  UIMainCity::Show();
})
EXAMPLE("UIMainCity next", [] { openCity()->DelaySwitchToIdx(true, 3); })
EXAMPLE("UIMainCity hard", [] {
  pictures::createPlayer();
  // Recording the stage comes first, since the next line needs its hard record. The difficulty is
  // then switched before stage 201 is selected in the hard data.
  StageSystem::RecordStageInfo(201, true, 300, EDifficult::Hard);
  StageSystem::GetStageInfo(201, EDifficult::Hard)->bFirst = true;
  StageSystem::RpcChangeDifficult(EDifficult::Hard);
  StageSystem::GetData(EDifficult::Hard)->sel = 201;
  UIMainCity::Show();
})
EXAMPLE("UIDifficultSelect", [] {
  // The city opens first, so that it is visible behind the window.
  openCity();
  UIDifficultSelect::Show();
})
EXAMPLE("UIBuyPower", [] {
  openCity();
  UIBuyPower::Show();
})
EXAMPLE("UIFloatingTipsPower", [] {
  openCity();
  UIFloatingTipsPower::Show();
})
EXAMPLE("UILevelUp", [] {
  // Needs only a player, not the city behind it.
  pictures::createPlayer();
  UILevelUp::ShowInQueue(6, {{0, 2, 600}, {0, 4, 30}, {0, 113, 1}});
})
