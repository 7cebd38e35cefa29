/*
 * Sells a package that is open between two dates and hands out its rewards one per day after the
 * purchase. The player's threeDayPkg record holds the open package, whether it is bought, and the
 * claimed rewards. CheckOpen brings that record up to date before it answers. RpcPurchase leaves
 * the payment to PurchaseSystem, whose grant function calls OnPurchaseSuccess; only then does
 * RpcGetReward give anything.
 */
#include "game/meta/shop/three_day_pkg_system.h"

#include "game/meta/data/module.h"
#include "game/meta/data/package_tables.h"
#include "game/meta/data/player.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/shop/purchase_system.h"
#include "game/shell/game_event.h"
#include "game/shell/time_utils.h"

#include <algorithm>

using namespace engine;

namespace {

void refreshRedTip() { GameEventCenter::Send(GameEvent::RefreshRedTip, EModule::ThreeDayPkg); }

const ThreeDayPackageDeploy* currentPackageRow() {
  return ThreeDayPackageDeploy::GetDeploy(ThreeDayPkgSystem::GetData().openId);
}

std::vector<const ThreeDayPackageRewardDeploy*> rewardRows() {
  const ThreeDayPackageDeploy* row = currentPackageRow();
  return row ? ThreeDayPackageRewardDeploy::GetDeployList(row->RewardIdx)
             : std::vector<const ThreeDayPackageRewardDeploy*>{};
}

} // namespace

ThreeDayPackageStruct& ThreeDayPkgSystem::GetData() { return Player::Get(&PlayerData::threeDayPkg); }

int ThreeDayPkgSystem::GetCurOpenId() {
  const int64_t now = TimeUtils::GetTimeStampSec();
  // Both the start and the end belong to the open time. If two packages overlap, the first one in
  // the table wins.
  const ThreeDayPackageDeploy* row = ThreeDayPackageDeploy::First([=](const ThreeDayPackageDeploy& row) {
    const int64_t start = TimeUtils::GetTimeStampFromStringSec(row.start);
    return start > 0 && start <= now && now <= TimeUtils::GetTimeStampFromStringSec(row.end);
  });
  return row ? row->id : 0;
}

bool ThreeDayPkgSystem::CheckOpen() {
  // Without the server's time the dates can't be judged, so the record is left as it is.
  if (!TimeUtils::HAS_SERVER_SYNC) return false;
  TryRefresh();
  return GetData().openId != 0;
}

// A bought package stays until all its rewards are claimed.
void ThreeDayPkgSystem::TryRefresh() {
  ThreeDayPackageStruct& data = GetData();
  if (data.active == 1 && !CheckAllRewardGet()) return;
  const int openId = GetCurOpenId();
  // This also stops a fully claimed package from starting over, and being sold again, while its
  // dates still run.
  if (openId == data.openId) return;
  data = {.openId = openId};
  Player::Save(false);
}

// Returns whether all rewards of the bought package are claimed.
bool ThreeDayPkgSystem::CheckAllRewardGet() {
  // all_of is true for an empty list, so a bought package whose rows are gone from the table
  // counts as finished and makes room for the next.
  return GetData().active == 1 &&
         std::ranges::all_of(rewardRows(), [](const auto* row) { return CheckHasGet(row->id); });
}

// Returns whether the reward with this id is claimed.
bool ThreeDayPkgSystem::CheckHasGet(int id) {
  return GetData().active == 1 && std::ranges::count(GetData().get, id) > 0;
}

int64_t ThreeDayPkgSystem::GetLeftTime() {
  const ThreeDayPackageDeploy* row = currentPackageRow();
  // Negative after the end, which happens while a bought package still has unclaimed rewards.
  return row ? TimeUtils::GetTimeStampFromStringSec(row->end) - TimeUtils::GetTimeStampSec() : 0;
}

RpcResult ThreeDayPkgSystem::RpcGetReward() {
  ThreeDayPackageStruct& data = GetData();
  if (data.active != 1) return {-1, {}};
  if (!TimeUtils::IsOver(data.lastGetTm, EPeriod::Day)) return {-2, {}};
  const auto rows = rewardRows();
  // Takes the first unclaimed row in table order, so a missed day loses no reward but moves the
  // rest back.
  const auto next = std::ranges::find_if(rows, [](const auto* row) { return !CheckHasGet(row->id); });
  if (next == rows.end()) return {-3, {}};
  data.get.push_back((*next)->id);
  data.lastGetTm = TimeUtils::GetStamp();
  RpcResult result{1, ItemsSystem::addItems(EReason::ThreeDayPkg, (*next)->GetDrops())};
  refreshRedTip();
  return result;
}

Task<int> ThreeDayPkgSystem::RpcPurchase() {
  // CheckOpen comes first because it may replace a finished package, which also clears active.
  if (!CheckOpen() || GetData().active == 1) co_return -1;
  const RpcResult result = co_await PurchaseSystem::Buy(ThreeDayPackagePurchaseDeploy::GetDeploy().ProductId);
  co_return result.Ret;
}

void ThreeDayPkgSystem::OnPurchaseSuccess() {
  // Also runs for a purchase left over from an earlier session, so it doesn't check the dates.
  GetData().active = 1;
  Player::Save(false);
  refreshRedTip();
}
