/*
 * Tracks ad removal with two saved flags, plus a count of the ads skipped today under Lite. The
 * purchase methods check the flags and start the payment; the DoNoAds methods set the flags, save
 * and notify listeners. An upgrade leaves isLite set, so code that needs Lite alone must also test
 * isEndless, as IsNoAdsLite does.
 */
#include "game/meta/shop/no_ads_system.h"

#include "game/meta/data/module.h"
#include "game/meta/data/player.h"
#include "game/meta/data/shop_tables.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/shop/purchase_system.h"
#include "game/shell/game_event.h"
#include "game/shell/time_utils.h"

using namespace engine;

namespace {

void notifyChange() {
  Player::Save(false);
  GameEventCenter::Send(GameEvent::RefreshRedTip, EModule::NoAds);
  GameEventCenter::Send(GameEvent::OnNoAdsChange);
}

} // namespace

NoAdsStruct& NoAdsSystem::GetData() { return Player::Get(&PlayerData::noAds); }
bool NoAdsSystem::IsNoAdsLite() { return GetData().isLite && !GetData().isEndless; }
bool NoAdsSystem::IsNoAdsEndless() { return GetData().isEndless; }

int NoAdsSystem::GetLiteNoAdsLeft() {
  NoAdsStruct& ads = GetData();
  if (!ads.isLite) return 0;
  // The count starts over when it is read: the first call after the day has elapsed sets it to
  // zero. With a daily allowance of 5 and 2 ads skipped, the result is 3.
  if (TimeUtils::ResetIfElapsed(ads.lastTm, EPeriod::Day)) {
    ads.todayCt = 0;
    Player::Save(false);
  }
  return NoAdsDeploy::GetDeploy().liteDayFreeCount - ads.todayCt;
}

int NoAdsSystem::RpcAddLiteAdCount() {
  if (!GetData().isLite) return -1;
  ++GetData().todayCt;
  Player::Save(false);
  GameEventCenter::Send(GameEvent::OnNoAdsChange);
  return 1;
}

// ---- purchases: Lite, Endless, and the upgrade

Task<int> NoAdsSystem::RpcPurchaseLiteNoAds() {
  if (GetData().isLite || GetData().isEndless) co_return -1;
  const RpcResult result = co_await PurchaseSystem::Buy(NoAdsDeploy::GetDeploy().productIdLite);
  co_return result.Ret;
}

Task<RpcResult> NoAdsSystem::RpcPurchaseEndlessNoAds() {
  if (GetData().isLite || GetData().isEndless) co_return RpcResult{-1, {}};
  co_return co_await PurchaseSystem::Buy(NoAdsDeploy::GetDeploy().productId);
}

Task<RpcResult> NoAdsSystem::RpcPurchaseNoAdsUpgrade() {
  if (!GetData().isLite || GetData().isEndless) co_return RpcResult{-1, {}};
  co_return co_await PurchaseSystem::Buy(NoAdsDeploy::GetDeploy().productUpgrade);
}

void NoAdsSystem::DoNoAdsLiteReward() {
  // Endless already covers Lite, so nothing changes for its owner.
  if (GetData().isEndless) return;
  GetData().isLite = true;
  notifyChange();
}

std::vector<ItemStruct> NoAdsSystem::DoNoAdsEndlessReward() {
  // Keeps a repeated call from granting the diamonds again.
  if (GetData().isEndless) return {};
  GetData().isEndless = true;
  std::vector<ItemStruct> granted =
      ItemsSystem::AddItem(EReason::NoAds, EValueType::Diamond, NoAdsDeploy::GetDeploy().diamond);
  notifyChange();
  return granted;
}
