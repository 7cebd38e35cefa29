/*
 * Regenerates, spends and sells stamina. The points themselves are an item, while PowerStruct
 * holds the regeneration time `lastTm` and the daily counters. After the login OnUpdate calls
 * RefreshPower about once a second, which adds a point per whole interval until the maximum is
 * reached. CostPower refreshes before it charges, and passes the cost on as battle pass
 * experience. Purchases and ads both end in grantStamina, which adds a fixed amount without
 * comparing it with the maximum.
 */
#include "game/meta/progression/power_system.h"

#include "engine/base/maths.h"
#include "game/meta/data/player.h"
#include "game/meta/data/stage_tables.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/progression/login_system.h"
#include "game/meta/shop/passport_system.h"
#include "game/shell/time_utils.h"

#include <algorithm>

namespace {

int battlePassBonus(EPassportPermission permission) {
  return engine::toInt(PassportSystem::GetPassportPermissionParam(permission));
}

RpcResult grantStamina() {
  RpcResult result{1, ItemsSystem::AddItem(EReason::Power, EValueType::Power, PowerDeploy::GetDeploy().buyAdd)};
  Player::Save(false);
  return result;
}

} // namespace

PowerStruct& PowerSystem::GetData() { return Player::Get(&PlayerData::power); }
int PowerSystem::GetCurrPower() { return ItemsSystem::GetItemCount(EValueType::Power); }
int PowerSystem::GetMaxPower() { return PowerDeploy::GetDeploy().max + battlePassBonus(EPassportPermission::PowerMax); }
// Returns when the next point of stamina regenerates; -1 if the time is unknown.
int64_t PowerSystem::GetNextTime() {
  return TimeUtils::HAS_SERVER_SYNC ? GetData().lastTm + PowerDeploy::GetDeploy().interval : -1;
}

// ---- regeneration

void PowerSystem::OnUpdate(float dt) {
  // Before the login the sum isn't evaluated, so no time is collected.
  if (!LoginSystem::m_inited || (_deltaTime += dt) <= 1) return;
  _deltaTime = 0;
  RefreshPower();
}

void PowerSystem::RefreshPower() {
  if (!TimeUtils::HAS_SERVER_SYNC || Player::CheckEmpty()) return;
  TryRefreshDailyBuy();

  PowerStruct& power = GetData();
  const int64_t now = TimeUtils::GetTimeStampSec(), interval = PowerDeploy::GetDeploy().interval;
  TimeUtils::ClampToNow(power.lastTm);
  const int64_t elapsed = now - power.lastTm;
  const int64_t intervals = interval > 0 ? elapsed / interval : 0;
  if (intervals <= 0) return;
  const int64_t missing = GetMaxPower() - GetCurrPower();
  // Keeps the started interval: with 300 seconds per point and 700 elapsed, 2 points are due and
  // the remaining 100 seconds count towards the next. The time also advances at full stamina, so
  // that a long pause there isn't paid out after the next spending.
  power.lastTm = now - elapsed % interval;
  if (missing <= 0) return;
  // Takes the minimum in 64 bits before the cast, so a very long absence can't overflow the int.
  ItemsSystem::AddItem(EReason::Power, EValueType::Power, static_cast<int>(std::min(intervals, missing)));
  Player::Save(false);
}

bool PowerSystem::CostPower(int cost) {
  // Credits the points that are due first, so they can help to pay the cost.
  RefreshPower();
  if (!ItemsSystem::costItem(EReason::Sweep, EValueType::Power, cost)) return false;
  PassportSystem::TryRefreshPassport(); // must come first, because a new season deletes the battle pass experience
  PassportSystem::AddPassportExp(cost);
  Player::Save(false);
  return true;
}

// ---- buying

void PowerSystem::TryRefreshDailyBuy() {
  PowerStruct& power = GetData();
  if (!TimeUtils::ResetIfElapsed(power.lastBuyTm, EPeriod::Day)) return;
  // Purchases and ads share one day stamp, so both counters are reset together.
  power.todayCt = power.todayAd = 0;
  Player::Save(false);
}

int PowerSystem::GetMaxBuyCount() {
  return PowerDeploy::GetDeploy().buyCount + battlePassBonus(EPassportPermission::AddBuyPowerCount);
}
// Returns how many more times the player can buy stamina today.
int PowerSystem::GetBuyPowerLeftCount() { return GetMaxBuyCount() - GetData().todayCt; }

int PowerSystem::GetBuyCost() {
  const std::vector<int>& prices = PowerDeploy::GetDeploy().buyCost;
  // With an empty list, size() - 1 below would wrap around to a huge index.
  if (prices.empty()) return 0;
  // Purchases beyond the list cost the last price: with prices 50, 100, 150 and 5 bought, the next
  // costs 150.
  return prices[std::clamp<std::size_t>(std::max(GetData().todayCt, 0), 0, prices.size() - 1)];
}

int PowerSystem::CheckCanBuyPower() {
  // The daily limit is checked before the diamonds, so -2 is returned when both fail.
  if (GetBuyPowerLeftCount() <= 0) return -2;
  return ItemsSystem::hasEnoughItem(EValueType::Diamond, GetBuyCost()) ? 1 : -3;
}

RpcResult PowerSystem::RpcBuyPower() {
  if (const int result = CheckCanBuyPower(); result != 1) return {result, {}};
  if (!ItemsSystem::costItem(EReason::Power, EValueType::Diamond, GetBuyCost())) return {-3, {}};
  // Raised only after the payment, because GetBuyCost depends on it, and before grantStamina,
  // whose save then includes it.
  ++GetData().todayCt;
  return grantStamina();
}

int PowerSystem::GetAdLeftCount() { return PowerDeploy::GetDeploy().adMax - GetData().todayAd; }
bool PowerSystem::CheckCanAdPower() { return TimeUtils::HAS_SERVER_SYNC && GetAdLeftCount() > 0; }

// Grants stamina for an ad, even if the time is unknown: the clock may jump during a long ad, and the time service may
// not have answered yet.
RpcResult PowerSystem::RpcAdGetPower() {
  if (GetAdLeftCount() <= 0) return {-1, {}};
  ++GetData().todayAd;
  return grantStamina();
}
