/*
 * Converts the seconds since `lastTm` into periods, and periods into multiples of the drops of the
 * best passed mission. RpcGetReward pays the accumulated periods and restarts the clock. The two
 * kinds of quick patrol pay a fixed `quickFactor` of periods and leave the clock alone; `curAd`
 * and `todayBuy` count them per day. TryPatrolRefresh has to run for these counters to be reset
 * and for the first patrol to start. GetPatrolData does that before it returns the data, while
 * GetData only corrects the start time.
 */
#include "game/meta/progression/patrol_system.h"

#include "engine/base/maths.h"
#include "game/meta/data/module.h"
#include "game/meta/data/player.h"
#include "game/meta/data/stage_tables.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/progression/stage_system.h"
#include "game/meta/progression/task_system.h"
#include "game/meta/shop/passport_system.h"
#include "game/meta/shop/vip_system.h"
#include "game/shell/game_event.h"
#include "game/shell/time_utils.h"

#include <algorithm>
#include <cmath>

using namespace engine;

namespace {

constexpr int64_t kInitialPatrolTime = 6 * TimeUtils::HOUR; // seconds that are credited when patrols are unlocked

int64_t patrolSeconds() { return TimeUtils::GetTimeStampSec() - PatrolSystem::GetData().lastTm; }
bool hasPatrolledFor(int64_t seconds) {
  int64_t& startTime = PatrolSystem::GetData().lastTm;
  // A start time of 0 means that no patrol has started. Without this check it would count as a
  // patrol since 1970.
  return startTime > 0 && TimeUtils::HasElapsed(startTime, seconds);
}

RpcResult grantRewards(float periods) {
  RpcResult result{1, ItemsSystem::addItems(EReason::Patrol, PatrolSystem::GetPatrolRewards(periods))};
  GameEventCenter::Send(GameEvent::OnPatrolReward);
  return result;
}

RpcResult grantQuickPatrol() {
  RpcResult result = grantRewards(PatrolDeploy::GetDeploy().quickFactor);
  GameEventCenter::Send(GameEvent::RefreshRedTip, EModule::Patrol);
  TaskSystem::OnTaskEvent(ETaskCondition::FastPatrol, 1);
  return result;
}

} // namespace

PatrolStruct& PatrolSystem::GetData() {
  PatrolStruct& data = Player::Get(&PlayerData::patrol);
  // A start time ahead of the clock would hold back the rewards until the clock caught up.
  TimeUtils::ClampToNow(data.lastTm);
  return data;
}

PatrolStruct& PatrolSystem::GetPatrolData() {
  TryPatrolRefresh();
  return GetData();
}

void PatrolSystem::TryPatrolRefresh() {
  if (!ItemsSystem::hasEnoughItem(EModule::Patrol, 1)) return;
  PatrolStruct& data = GetData();
  // Purchases and ads have day stamps of their own, so each counter is reset independently of the
  // other.
  if (TimeUtils::ResetIfElapsed(data.lastBuyTm, EPeriod::Day)) {
    data.todayBuy = 0;
    Player::Save(false);
  }
  if (TimeUtils::ResetIfElapsed(data.lastAdTm, EPeriod::Day)) {
    data.curAd = 0;
    GameEventCenter::Send(GameEvent::RefreshRedTip, EModule::Battle);
    Player::Save(false);
  }
  // Waits for the server time, so that a wrong device clock doesn't set the first start time. The
  // start is dated back by 6 hours: if a period lasts 24 hours, the player begins with 0.25
  // periods.
  if (data.lastTm <= 0 && TimeUtils::HAS_SERVER_SYNC) {
    data.lastTm = TimeUtils::GetTimeStampSec() - kInitialPatrolTime;
    Player::Save(false);
  }
}

// ---- rewards

// Returns the rewards of one period. They depend on the highest mission that the player has passed.
std::vector<ItemStruct> PatrolSystem::GetCurrStageDrops() {
  // Before any mission is passed, the first mission's row is used, so new players earn something
  // too.
  const int bestMission = StageSystem::GetMaxPassMissionItemId(EDifficult::Normal);
  const MissionRewardDeploy* mission =
      MissionRewardDeploy::GetDeploy(bestMission > 0 ? bestMission : StageSystem::FIRST_MISSION_ID);
  if (!mission) return {};
  std::vector<ItemStruct> drops{
      ItemsSystem::newStruct(EValueType::Gold, PatrolDeploy::GetDeploy().goldFac * mission->pickGold)};
  // Of the mission's normal rewards, only experience and normal books are kept, each scaled by its
  // own factor. Gold comes from pickGold above.
  for (ItemStruct& reward : mission->GetNormalRewards()) {
    if (reward.itemId == ItemId(EValueType::Exp)) reward.ct *= PatrolDeploy::GetDeploy().expFac;
    else if (ItemsSystem::IsNormalBook(reward.itemId)) reward.ct *= PatrolDeploy::GetDeploy().bookFac;
    else continue;
    drops.push_back(reward);
  }
  return drops;
}

std::vector<ItemStruct> PatrolSystem::GetPatrolRewards(float periods) {
  // A negative parameter would reduce the rewards, so it counts as no bonus.
  const float bonus = std::max(PassportSystem::GetPassportPermissionParam(EPassportPermission::PatrolReward), 0.0f);
  std::vector<ItemStruct> rewards = GetCurrStageDrops();
  // Rounds down before the bonus is applied: 5 items for 0.5 periods with a bonus of 0.2 give
  // floor(2.5) = 2, then 1.2 * 2 = 2.4, which is converted to a whole number.
  for (ItemStruct& reward : rewards)
    reward.ct = toInt((1 + bonus) * std::floor(static_cast<float>(reward.ct) * periods));
  // After a short patrol small rewards can round to 0, such as 3 items for 0.25 periods.
  std::erase_if(rewards, [](const ItemStruct& reward) { return reward.ct <= 0; });
  return rewards;
}

// ---- collecting the rewards

int PatrolSystem::GetMaxTime() {
  using enum EVipPermission;
  // The table's maxTime is in seconds, but the VIP parameter is in hours.
  if (!VipSystem::CheckHasPermission(MaxPatrolTime)) return PatrolDeploy::GetDeploy().maxTime;
  return toInt(VipSystem::GetPermissionParam(MaxPatrolTime)) * TimeUtils::HOUR;
}

// Returns the accumulated periods of PatrolDeploy::maxTime seconds. Only VIP members can have more than one.
float PatrolSystem::GetCurFactor() {
  if (PatrolDeploy::GetDeploy().maxTime <= 0) return 0;
  // The time is capped by the player's own maximum but divided by the table's: with 8 hours in the
  // table, a VIP maximum of 12 and 20 hours away, the result is 12 / 8 = 1.5.
  return static_cast<float>(std::clamp<int64_t>(patrolSeconds(), 0, GetMaxTime())) /
         static_cast<float>(PatrolDeploy::GetDeploy().maxTime);
}

bool PatrolSystem::CheckCanGetReward() { return hasPatrolledFor(PatrolDeploy::GetDeploy().limitTime); }
bool PatrolSystem::CheckFullTimeRed() { return hasPatrolledFor(GetMaxTime()); }

RpcResult PatrolSystem::RpcGetReward() {
  if (!CheckCanGetReward()) return {-1, {}};
  // Must be read before the start time is reset, or the patrol would pay for 0 seconds.
  const float periods = GetCurFactor();
  GetData().lastTm = TimeUtils::GetTimeStampSec();
  RpcResult result = grantRewards(periods);
  GameEventCenter::Send(GameEvent::RefreshRedTip, EModule::Battle);
  return result;
}

// ---- quick patrols

// Returns whether the player can start another quick patrol today by watching an ad.
bool PatrolSystem::CheckCanAd() { return GetData().curAd < PatrolDeploy::GetDeploy().adQuickCount; }

// Grants the rewards of a quick patrol, for which the player has watched an ad.
RpcResult PatrolSystem::RpcAdQuick() {
  if (!CheckCanAd()) return {-1, {}};
  // Counted before the grant, which sends the red dot event: its handlers then see the ad as used.
  ++GetData().curAd;
  return grantQuickPatrol();
}

int PatrolSystem::GetQuickMaxCount() {
  // One purchase per listed price, plus the extra ones of the battle pass.
  return static_cast<int>(PatrolDeploy::GetDeploy().diamondQuick.size()) +
         toInt(PassportSystem::GetPassportPermissionParam(EPassportPermission::QuickPatrolCount));
}
bool PatrolSystem::CheckCanBuyQuickCount() { return GetData().todayBuy < GetQuickMaxCount(); }

int PatrolSystem::GetQuickCost() {
  const std::vector<int>& prices = PatrolDeploy::GetDeploy().diamondQuick;
  const auto bought = static_cast<std::size_t>(std::max(GetData().todayBuy, 0));
  if (prices.empty()) return 0;
  // Purchases beyond the list cost twice the last price: with prices 50 and 100, the third costs
  // 200.
  return bought < prices.size() ? prices[bought] : prices.back() * 2;
}

RpcResult PatrolSystem::RpcBuyQuick() {
  if (!CheckCanBuyQuickCount()) return {-1, {}};
  // The price depends on todayBuy, so it is read once, before the counter rises.
  const int price = GetQuickCost();
  if (!ItemsSystem::hasEnoughItem(EValueType::Diamond, price)) return {-2, {}};
  if (!ItemsSystem::costItem(EReason::Patrol, EValueType::Diamond, price)) return {-3, {}};
  ++GetData().todayBuy;
  return grantQuickPatrol();
}
