/*
 * Keeps the membership as a flag plus an end time and derives the benefits and the daily claim
 * from them. Membership checks go through InVip, so a membership lapses by the clock, even while
 * the flag is still set. RpcPurchaseVip runs the payment and passes on its result, while
 * DoVipReward writes the new end time.
 */
#include "game/meta/shop/vip_system.h"

#include "engine/base/maths.h"
#include "engine/base/text.h"
#include "game/meta/data/module.h"
#include "game/meta/data/pass_tables.h"
#include "game/meta/data/player.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/shop/purchase_system.h"
#include "game/shell/g.h"
#include "game/shell/game_event.h"
#include "game/shell/time_utils.h"

#include <algorithm>

using namespace engine;

namespace {

// Null if the table has no row for the benefit; callers then treat it as not granted, as size 0 or
// as no reward.
const VipPermissionDeploy* rowOf(EVipPermission permission) {
  return VipPermissionDeploy::GetDeploy(static_cast<int>(permission));
}

} // namespace

VipStruct& VipSystem::GetData() { return Player::Get(&PlayerData::vip); }
bool VipSystem::InVip() { return GetData().inVip && TimeUtils::GetTimeStampSec() < GetData().endTime; }
int64_t VipSystem::GetLeftTime() { return InVip() ? GetData().endTime - TimeUtils::GetTimeStampSec() : 0; }

// ---- benefits

bool VipSystem::CheckHasPermission(EVipPermission permission) { return InVip() && rowOf(permission); }

float VipSystem::GetPermissionParam(EVipPermission permission) {
  const VipPermissionDeploy* row = rowOf(permission);
  return row ? row->param1 : 0;
}

std::string VipSystem::GetPermissionDesc(const VipPermissionDeploy& row) {
  return formatText(G::R(row.desc), toInt(row.param1));
}

// ---- daily diamonds

bool VipSystem::CheckCanGetDailyReward() {
  return InVip() && TimeUtils::IsOver(GetData().lastRewardTime, EPeriod::Day);
}

std::vector<ItemStruct> VipSystem::GetVipDailyRewards() {
  const VipPermissionDeploy* row = rowOf(EVipPermission::DailyDiamond);
  if (!row) return {};
  return {ItemsSystem::newStruct(EValueType::Diamond, toInt(row->param1))};
}

RpcResult VipSystem::RpcGetDailyReward() {
  if (!CheckCanGetDailyReward()) return {-1, {}};
  // Stored before the event below is sent, so that a listener asking NeedRedTips already gets
  // false, and a second claim on the same day returns -1.
  GetData().lastRewardTime = TimeUtils::GetTimeStampSec();
  RpcResult result{1, ItemsSystem::addItems(EReason::Vip, GetVipDailyRewards())};
  GameEventCenter::Send(GameEvent::RefreshRedTip, EModule::Vip);
  return result;
}

// ---- purchase

Task<int> VipSystem::RpcPurchaseVip() {
  const RpcResult result = co_await PurchaseSystem::Buy(VipDeploy::GetDeploy().productId);
  co_return result.Ret;
}

void VipSystem::DoVipReward() {
  VipStruct& vip = GetData();
  vip.inVip = true;
  // Time that is left isn't lost: with 3 days left, a purchase of 30 days ends in 33 days. After a
  // lapse the old end time lies in the past, so the count starts from now.
  vip.endTime = std::max(vip.endTime, TimeUtils::GetTimeStampSec()) + VipDeploy::GetDeploy().day * TimeUtils::DAY;
  Player::Save(false);
  GameEventCenter::Send(GameEvent::OnVipChange);
  GameEventCenter::Send(GameEvent::RefreshRedTip, EModule::Vip);
}
