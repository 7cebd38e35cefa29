/*
 * Grants a mission's rewards in exchange for power and one of the day's sweeps. RpcSweep is the
 * method that carries out a sweep: it takes the price from GetCostPower, lets CheckCanSweep test
 * the conditions and builds the items with GetSweepReward before it counts, pays and hands out.
 * The counter lives in the player's SweepStruct. It has no timer: GetSweepLeftCount starts the new
 * day when it is called.
 */
#include "game/meta/progression/sweep_system.h"

#include "engine/base/maths.h"
#include "game/meta/data/module.h"
#include "game/meta/data/player.h"
#include "game/meta/data/stage_tables.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/progression/power_system.h"
#include "game/meta/progression/task_system.h"
#include "game/meta/progression/ui_attr_helper.h"
#include "game/meta/shop/passport_system.h"
#include "game/shell/dbg.h"
#include "game/shell/time_utils.h"

#include <algorithm>
#include <cmath>

using namespace engine;

SweepStruct& SweepSystem::GetData() { return Player::Get(&PlayerData::sweep); }

int SweepSystem::GetSweepLeftCount() {
  // Comes before the reset, so that a clock that isn't synchronised can't start a new day.
  if (!TimeUtils::HAS_SERVER_SYNC) return 0;
  SweepStruct& data = GetData();
  if (TimeUtils::ResetIfElapsed(data.lastTm, EPeriod::Day)) {
    data.todayCt = 0;
    Player::Save(false);
  }
  const float extraSweeps = PassportSystem::GetPassportPermissionParam(EPassportPermission::AddSweepCount);
  // With a maximum of 5, 2 sweeps done and 1 extra, 4 are left. The count can fall below zero, for
  // example when the extra sweeps end after they were used, so it is raised to 0.
  return std::max(toInt(extraSweeps + static_cast<float>(SweepDeploy::GetDeploy().max - data.todayCt)), 0);
}

// Returns whether the battle pass removes the daily limit of sweeps.
bool SweepSystem::CheckInfinity() {
  return toInt(PassportSystem::GetPassportPermissionParam(EPassportPermission::InfinitySweepCount)) == 1;
}

int SweepSystem::GetCostPower(EDifficult difficult) {
  switch (difficult) {
  case EDifficult::Normal: return SweepDeploy::GetDeploy().powerNormal;
  case EDifficult::Hard: return SweepDeploy::GetDeploy().powerHard;
  case EDifficult::Evil: return SweepDeploy::GetDeploy().powerEvil;
  case EDifficult::None: break;
  }
  // An unknown difficulty is logged and still costs power.
  Dbg::LogError("get sweep cost power error diff");
  return 5;
}

bool SweepSystem::CheckCanSweep(int costPower) {
  // With the unlimited permission, GetSweepLeftCount isn't called, so neither the synchronised
  // time nor the counter matters then.
  return ItemsSystem::hasEnoughItem(EModule::Sweep, 1) && (CheckInfinity() || GetSweepLeftCount() > 0) &&
         ItemsSystem::hasEnoughItem(EValueType::Power, costPower);
}

float SweepSystem::GetGoldFactor() {
  // The two bonuses are added, not multiplied: 0.25 and 0.5 give 0.75.
  return UIAttrHelper::GetTotalAttr(EAttr::GoldFactor) +
         PassportSystem::GetPassportPermissionParam(EPassportPermission::SweepGold);
}

std::vector<ItemStruct> SweepSystem::GetSweepReward(int missionItemId, EDifficult difficult) {
  const MissionRewardDeploy* mission = MissionRewardDeploy::GetDeploy(missionItemId);
  if (!mission) return {};
  const MissionDifficultDeploy* row = MissionDifficultDeploy::GetDeploy(difficult);
  const float droppedGold = (row ? row->rewardFac : 1) * static_cast<float>(mission->pickGold);
  std::vector<ItemStruct> rewards = mission->GetRewards(difficult);
  // For example, pickGold 100 with rewardFac 1.5 drops 150, and a bonus of 0.5 makes that 225.
  // Gold goes to the front of the list; an amount of 0 adds no entry, so the list can stay empty.
  if (const int gold = toInt(std::floor((GetGoldFactor() + 1) * droppedGold)); gold > 0)
    rewards.insert(rewards.begin(), ItemsSystem::newStruct(EValueType::Gold, gold));
  return rewards;
}

RpcResult SweepSystem::RpcSweep(int missionItemId, EDifficult difficult) {
  const int cost = GetCostPower(difficult);
  // Must run before todayCt is raised: the check may start a new day, and a later reset would wipe
  // out this sweep.
  if (!CheckCanSweep(cost)) return {-1, {}};
  const std::vector<ItemStruct> rewards = GetSweepReward(missionItemId, difficult);
  // Tested before paying, so a mission without rewards costs nothing.
  if (rewards.empty()) return {-2, {}};
  SweepStruct& data = GetData();
  ++data.todayCt; // before CostPower, because its listeners read the number of sweeps left
  if (!PowerSystem::CostPower(cost)) {
    --data.todayCt;
    return {-3, {}};
  }
  RpcResult result{1, ItemsSystem::addItems(EReason::Sweep, rewards)};
  // OnTaskEvent ends with Player::Save, which is why there is no separate save here.
  TaskSystem::OnTaskEvent(ETaskCondition::Sweep, 1);
  return result;
}
