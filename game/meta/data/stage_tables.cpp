/*
 * Turns the reward columns of a mission into item lists. The regular rewards on Hard and Evil are
 * the Normal list times the factor of the difficulty, while the rewards of a first victory have
 * separate columns for each difficulty.
 */
#include "game/meta/data/stage_tables.h"

#include "engine/base/maths.h"

#include <cmath>

namespace {

// Works on its own copy of the list. Amounts are rounded down: a factor of 1.5 turns 5 into 7.
// Without a row for the difficulty, the amounts stay unchanged.
std::vector<ItemStruct> scaleRewards(std::vector<ItemStruct> rewards, EDifficult difficult) {
  if (const MissionDifficultDeploy* row = MissionDifficultDeploy::GetDeploy(difficult))
    for (ItemStruct& reward : rewards)
      reward.ct = engine::toInt(std::floor(row->rewardFac * static_cast<float>(reward.ct)));
  return rewards;
}

} // namespace

std::vector<ItemStruct> MissionRewardDeploy::GetNormalRewards() const {
  return makeItems({{reward1, count1}, {reward2, count2}, {reward3, count3}, {reward4, count4}, {reward5, count5}});
}
std::vector<ItemStruct> MissionRewardDeploy::GetHardRewards() const {
  return scaleRewards(GetNormalRewards(), EDifficult::Hard);
}
std::vector<ItemStruct> MissionRewardDeploy::GetEvilRewards() const {
  return scaleRewards(GetNormalRewards(), EDifficult::Evil);
}

std::vector<ItemStruct> MissionRewardDeploy::GetRewards(EDifficult difficult) const {
  if (difficult == EDifficult::Evil) return GetEvilRewards();
  // None also gets the Normal rewards here, whereas GetFirstRewards returns an empty list for it.
  return difficult == EDifficult::Hard ? GetHardRewards() : GetNormalRewards();
}

std::vector<ItemStruct> MissionRewardDeploy::GetFirstRewards(EDifficult difficult) const {
  switch (difficult) {
  case EDifficult::None: return {};
  case EDifficult::Normal:
    return makeItems({{firstReward_1, firstCount_1},
                      {firstReward_2, firstCount_2},
                      {firstReward_3, firstCount_3},
                      {firstReward_4, firstCount_4}});
  case EDifficult::Hard: return makeItems({{firstHard_1, firstHardCount_1}});
  case EDifficult::Evil: return makeItems({{firstEvil_1, firstEvilCount_1}});
  }
  return {};
}
