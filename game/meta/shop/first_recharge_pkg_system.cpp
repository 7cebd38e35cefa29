/*
 * Grants a one-time gift once the player's record holds at least one order; the saved `get` flag
 * keeps it from being granted a second time.
 */
#include "game/meta/shop/first_recharge_pkg_system.h"

#include "game/meta/data/module.h"
#include "game/meta/data/package_tables.h"
#include "game/meta/data/player.h"
#include "game/meta/progression/items_system.h"
#include "game/shell/game_event.h"

FirstRechargeStruct& FirstRechargePkgSystem::GetData() { return Player::Get(&PlayerData::firstRecharge); }
bool FirstRechargePkgSystem::CheckFirstRecharge() { return !GetData().get; }

bool FirstRechargePkgSystem::CheckCanGetFirstRecharge() { return !Player::Record().orders.empty(); }

// The offer shows a red dot until the player taps it.
bool FirstRechargePkgSystem::NeedRedTips() { return !ClickedFirstRecharge && CheckFirstRecharge(); }

RpcResult FirstRechargePkgSystem::RpcGetFirstRecharge() {
  if (!CheckCanGetFirstRecharge()) return {-1, {}};
  if (GetData().get) return {-2, {}};
  // Set before the items are added, so whatever reacts to the new items already sees the gift as
  // claimed.
  GetData().get = true;
  RpcResult result{1, ItemsSystem::addItems(EReason::FirstRechargePkg, FirstRechargeDeploy::GetDeploy().GetDrops())};
  GameEventCenter::Send(GameEvent::RefreshRedTip, EModule::FirstRechargePkg);
  return result;
}
