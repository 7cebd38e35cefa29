/*
 * Runs a pass in seasons of CONT_TIME, in which experience unlocks levels with a reward in each of
 * three columns. Experience, bought columns and claimed rewards are saved together, and
 * CheckCanGet combines them to decide what can be claimed. TryRefreshPassport starts a new season
 * and clears all three, except in the first season, so it must run before anything that should
 * count for the current one. Once all rewards are claimed, RpcResetAllReward lets the player begin
 * the levels again within the same season.
 */
#include "game/meta/shop/passport_system.h"

#include "engine/base/maths.h"
#include "engine/base/text.h"
#include "game/meta/data/module.h"
#include "game/meta/data/pass_tables.h"
#include "game/meta/data/player.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/shop/purchase_system.h"
#include "game/shell/dbg.h"
#include "game/shell/game_event.h"
#include "game/shell/time_utils.h"

#include <algorithm>
#include <array>

using namespace engine;

namespace {

constexpr std::array kColumns{EPassportType::Normal, EPassportType::Low, EPassportType::High};

void refreshRedTip() { GameEventCenter::Send(GameEvent::RefreshRedTip, EModule::Passport); }

void unlockColumn(EPassportType column) {
  std::vector<int>& purchased = PassportSystem::GetData().purchased;
  // Added only if absent, so unlocking a column twice leaves one entry.
  if (!std::ranges::count(purchased, static_cast<int>(column))) purchased.push_back(static_cast<int>(column));
}

} // namespace

bool PassportSystem::CheckOpen() { return ItemsSystem::hasEnoughItem(EModule::Passport, 1); }
PassportStruct& PassportSystem::GetData() { return Player::Get(&PlayerData::passport); }
int64_t PassportSystem::GetEndTime() { return GetData().lastTm + CONT_TIME; }
int PassportSystem::GetResetCount() { return GetData().restCt; }

// The result is 0 while the pass is locked or the server time is unknown, whether or not a new
// season began; RpcPurchaseColumn relies on this.
int PassportSystem::TryRefreshPassport() {
  if (!CheckOpen()) return 0;
  PassportStruct& pass = GetData();
  // Must be read before ResetIfElapsed, which can change lastTm.
  const bool isFirstSeason = pass.lastTm <= 0; // the first season keeps what the player has earned before
  if (!TimeUtils::ResetIfElapsed(pass.lastTm, CONT_TIME)) return TimeUtils::HAS_SERVER_SYNC;
  // Drops the experience, the claims and the bought columns. The reset count is carried over, so
  // experience stays as slow as it was.
  if (!isFirstSeason) pass = {.lastTm = pass.lastTm, .restCt = pass.restCt};
  Player::Save(false);
  refreshRedTip();
  GameEventCenter::Send(GameEvent::PassportRefreshed);
  GameEventCenter::Send(GameEvent::OnPassportExpChange);
  return TimeUtils::HAS_SERVER_SYNC;
}

// ---- experience

void PassportSystem::AddPassportExp(int stamina) {
  if (!CheckOpen()) return;
  const int resets = GetData().restCt; // each reset makes the levels more expensive
  // Experience is divided by the resets plus one: 10 stamina gives 5 after one reset and 3 after
  // two. The minimum of 1 keeps small amounts from vanishing, such as 1 stamina after three
  // resets.
  if (resets > 0) stamina = std::max(toInt(1.0f / static_cast<float>(resets + 1) * static_cast<float>(stamina)), 1);
  GetData().exp += stamina;
  Player::Save(false);
  GameEventCenter::Send(GameEvent::OnPassportExpChange);
}

float PassportSystem::GetCurrExpProgress() {
  const int exp = GetData().exp;
  // The first level not reached yet, which relies on the table being in ascending order. Without
  // one, the bar is full.
  const PassportRewardDeploy* row =
      PassportRewardDeploy::First([=](const PassportRewardDeploy& row) { return row.needExp > exp; });
  if (!row) return 1;
  const PassportRewardDeploy* previousRow = PassportRewardDeploy::GetDeploy(row->id - 1);
  const int levelStart = previousRow ? previousRow->needExp : 0;
  // Measured from the previous level, not from zero: with levels at 100 and 300, an experience of
  // 150 gives 50 / 200 = 0.25.
  return static_cast<float>(exp - levelStart) / static_cast<float>(row->needExp - levelStart);
}

// ---- rewards of the levels

bool PassportSystem::CheckPurchased(EPassportType column) {
  return column == EPassportType::Normal || std::ranges::count(GetData().purchased, static_cast<int>(column)) > 0;
}

// Returns whether the reward was claimed.
bool PassportSystem::CheckHasGet(int level, EPassportType column) {
  return std::ranges::any_of(GetData().gets, [=](const ValueKV& claimed) {
    return claimed.id == level && claimed.v == static_cast<int>(column);
  });
}

// Returns whether the reward can be claimed.
bool PassportSystem::CheckCanGet(int level, EPassportType column) {
  const PassportRewardDeploy* row = PassportRewardDeploy::GetDeploy(level);
  if (!row) Dbg::LogError(formatText("PassportRewardDeploy get error:{0}", level));
  return row && GetData().exp >= row->needExp && CheckPurchased(column) && !CheckHasGet(level, column);
}

int PassportSystem::GetNextCanRewardLevel() {
  const PassportRewardDeploy* next = PassportRewardDeploy::First([](const PassportRewardDeploy& row) {
    return std::ranges::any_of(kColumns, [&](EPassportType column) { return CheckCanGet(row.id, column); });
  });
  return next ? next->id : 0;
}

bool PassportSystem::NeedRedTips() { return CheckOpen() && GetNextCanRewardLevel() > 0; }

// Returns whether all rewards are claimed: `gets` has one entry for each claimed reward.
bool PassportSystem::checkGetAll() {
  // Comparing sizes is enough because CheckCanGet lets each pair of level and column be recorded
  // only once. With 30 levels the list must reach 90, which takes both paid columns.
  return GetData().gets.size() == kColumns.size() * static_cast<std::size_t>(PassportRewardDeploy::GetTable().Count());
}

RpcResult PassportSystem::RpcGetReward(EPassportType column, int level) {
  if (!CheckCanGet(level, column)) return {-1, {}};
  GetData().gets.push_back({level, static_cast<int>(column)});
  // The row exists, because CheckCanGet returns false without one.
  RpcResult result{
      1, ItemsSystem::addItems(EReason::Passport, {PassportRewardDeploy::GetDeploy(level)->GetReward(column)})};
  refreshRedTip();
  return result;
}

RpcResult PassportSystem::RpcGetAllReward() {
  if (!CheckOpen()) return {-2, {}};
  // Starts the new season first if one is due, so rewards left from an ended season are gone
  // before the loop looks for them.
  TryRefreshPassport();
  std::vector<ItemStruct> rewards;
  for (const PassportRewardDeploy& row : PassportRewardDeploy::GetTable())
    for (const EPassportType column : kColumns) {
      if (!CheckCanGet(row.id, column)) continue;
      // Marks the reward as claimed at once, while the items are collected and granted together
      // after the loop.
      GetData().gets.push_back({row.id, static_cast<int>(column)});
      rewards.push_back(row.GetReward(column));
    }
  if (rewards.empty()) return {-1, {}};
  RpcResult result{1, ItemsSystem::addItems(EReason::Passport, rewards)};
  refreshRedTip();
  return result;
}

int PassportSystem::RpcResetAllReward() {
  if (!checkGetAll()) return -1;
  PassportStruct& pass = GetData();
  pass.gets.clear();
  // Only the High column has to be bought again; Low stays open. lastTm is not touched, so the
  // season still ends at the same time.
  std::erase(pass.purchased, static_cast<int>(EPassportType::High));
  pass.exp = 0;
  ++pass.restCt;
  Player::Save(false);
  refreshRedTip();
  return 1;
}

// ---- the paid columns

Task<int> PassportSystem::RpcPurchaseColumn(EPassportType column) {
  // While the time is unknown the season may be over, and a bought column would end with it.
  if (TryRefreshPassport() == 0 || CheckPurchased(column)) co_return -1;
  const PassportDeploy* row = PassportDeploy::GetDeploy(column);
  if (!row) co_return -2;
  // Without a diamond price the column is sold through the store. It is not unlocked here; for
  // High, DoPurchaseHigh does that.
  if (row->diamond <= 0) {
    const RpcResult result = co_await PurchaseSystem::Buy(row->productId);
    co_return result.Ret;
  }
  // The diamonds must be taken before the column is unlocked, so a failed payment leaves it
  // closed.
  if (!ItemsSystem::hasEnoughItem(EValueType::Diamond, row->diamond) ||
      !ItemsSystem::costItem(EReason::Passport, EValueType::Diamond, row->diamond))
    co_return -3;
  unlockColumn(column);
  Player::Save(true);
  GameEventCenter::Send(GameEvent::PassportRefreshed);
  refreshRedTip();
  co_return 1;
}

void PassportSystem::DoPurchaseHigh() {
  unlockColumn(EPassportType::High);
  // Restarts the season's clock, so the buyer gets a full CONT_TIME from now. Experience and
  // claims are kept.
  GetData().lastTm = TimeUtils::GetStamp();
  GameEventCenter::Send(GameEvent::PassportRefreshed);
  refreshRedTip();
}

float PassportSystem::GetPassportPermissionParam(EPassportPermission permission) {
  // One bought column that lists the permission is enough. The free column is not stored in
  // `purchased` by the code here, so it adds none.
  const bool isActive = std::ranges::any_of(GetData().purchased, [=](int column) {
    const PassportDeploy* row = PassportDeploy::GetDeploy(static_cast<EPassportType>(column));
    return row && std::ranges::count(row->permissions, permission) > 0;
  });
  if (!isActive) return 0;
  const PassportPermissionDeploy* row = PassportPermissionDeploy::GetDeploy(permission);
  if (!row) Dbg::LogError("PassportPermissionDeploy error, id:" + std::string(enumName(permission)));
  return row ? row->param1 : 0;
}
