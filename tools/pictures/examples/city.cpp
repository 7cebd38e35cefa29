// The main city, and what opens over its street.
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

std::shared_ptr<UIFight> openStreet() {
  pictures::meetPlayer();
  const auto city = UIMainCity::Show();
  city->SwitchToTab(EModule::Battle);
  return std::static_pointer_cast<UIFight>(city->GetViewByModule(EModule::Battle));
}

} // namespace

EXAMPLE("UIMainCity", [] { openStreet(); })
EXAMPLE("UIMainCity new", [] {
  Player::m_data = PlayerSystem::Create();
  PlayerSystem::LoginFixData();
  StageSystem::RecordStageInfo(StageSystem::FIRST_MISSION_ID, true, 300, EDifficult::Normal);
  UIMainCity::Show();
})
EXAMPLE("UIMainCity menu", [] { openStreet()->ShowExtraPanel(); })
EXAMPLE("UIMainCity passed", [] { openStreet()->DelaySwitchToIdx(true, 1); })
EXAMPLE("UIMainCity reward", [] {
  pictures::meetPlayer();
  StageSystem::GetStageInfo(202, EDifficult::Normal)->bFirst = false;
  UIMainCity::Show();
})
EXAMPLE("UIMainCity next", [] { openStreet()->DelaySwitchToIdx(true, 3); })
EXAMPLE("UIMainCity hard", [] {
  pictures::meetPlayer();
  StageSystem::RecordStageInfo(201, true, 300, EDifficult::Hard);
  StageSystem::GetStageInfo(201, EDifficult::Hard)->bFirst = true;
  StageSystem::RpcChangeDifficult(EDifficult::Hard);
  StageSystem::GetData(EDifficult::Hard)->sel = 201;
  UIMainCity::Show();
})
EXAMPLE("UIDifficultSelect", [] {
  openStreet();
  UIDifficultSelect::Show();
})
EXAMPLE("UIBuyPower", [] {
  openStreet();
  UIBuyPower::Show();
})
EXAMPLE("UIFloatingTipsPower", [] {
  openStreet();
  UIFloatingTipsPower::Show();
})
EXAMPLE("UILevelUp", [] {
  pictures::meetPlayer();
  UILevelUp::ShowInQueue(6, {{0, 2, 600}, {0, 4, 30}, {0, 113, 1}});
})
