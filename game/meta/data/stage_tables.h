// Tables of missions and their rewards, and of features that depend on them: sweeps, stamina, patrols, monster cards.
#pragma once

#include "game/meta/data/meta_table.h"

struct MissionRewardDeploy : BaseDeploy<MissionRewardDeploy> { // the id is the item id of the mission
  static constexpr std::string_view TableName = "Stages/MissionReward";
  int id = 0;
  int pickGold = 0; // gold that drops during the battle
  int reward1 = 0, count1 = 0, reward2 = 0, count2 = 0, reward3 = 0, count3 = 0, reward4 = 0, count4 = 0, reward5 = 0,
      count5 = 0;
  int openItemId = 0; // item that unlocks the next mission
  // Rewards of the first victory on Normal.
  int firstReward_1 = 0, firstCount_1 = 0, firstReward_2 = 0, firstCount_2 = 0, firstReward_3 = 0, firstCount_3 = 0,
      firstReward_4 = 0, firstCount_4 = 0;
  // Rewards of the first victory on Hard and on Evil.
  int firstHard_1 = 0, firstHardCount_1 = 0, firstEvil_1 = 0, firstEvilCount_1 = 0;
  FIELDS(MissionRewardDeploy, id, pickGold, reward1, count1, reward2, count2, reward3, count3, reward4, count4, reward5,
         count5, openItemId, firstReward_1, firstCount_1, firstReward_2, firstCount_2, firstReward_3, firstCount_3,
         firstReward_4, firstCount_4, firstHard_1, firstHardCount_1, firstEvil_1, firstEvilCount_1)

  std::vector<ItemStruct> GetNormalRewards() const;
  std::vector<ItemStruct> GetHardRewards() const;
  std::vector<ItemStruct> GetEvilRewards() const;
  std::vector<ItemStruct> GetRewards(EDifficult difficult) const;
  std::vector<ItemStruct> GetFirstRewards(EDifficult difficult) const;
};

struct MissionDifficultDeploy : BaseDeploy<MissionDifficultDeploy, EDifficult> { // one row for each difficulty
  static constexpr std::string_view TableName = "Stages/MissionDifficult";
  EDifficult id{};
  float rewardFac = 0; // factor for the amounts of the rewards
  FIELDS(MissionDifficultDeploy, id, rewardFac)
};

// Modifiers of a mission on the harder difficulties. The id is the mission's item id.
struct MissionDifficultWordDeploy : BaseDeploy<MissionDifficultWordDeploy> {
  static constexpr std::string_view TableName = "Stages/MissionDifficultWord";
  int id = 0;
  std::vector<int> hard, evil; // ids of the modifiers
  FIELDS(MissionDifficultWordDeploy, id, hard, evil)
};

struct SweepDeploy : SingleRowDeploy<SweepDeploy> { // settings of sweeps; only row 1 is used
  static constexpr std::string_view TableName = "Stages/Sweep";
  int id = 0, max = 0;                               // max: sweeps per day
  int powerNormal = 0, powerHard = 0, powerEvil = 0; // stamina that a sweep costs
  FIELDS(SweepDeploy, id, max, powerNormal, powerHard, powerEvil)
};

struct PowerDeploy : SingleRowDeploy<PowerDeploy> { // settings of stamina; only row 1 is used
  static constexpr std::string_view TableName = "Stages/Power";
  int id = 0, max = 0, interval = 0; // max: highest stamina; interval: seconds per point
  std::vector<int> buyCost;          // diamonds for the first, second ... purchase of a day; the last price repeats
  // Purchases per day, stamina for each purchase or ad, and ads per day.
  int buyCount = 0, buyAdd = 0, adMax = 0;
  FIELDS(PowerDeploy, id, max, interval, buyCost, buyCount, buyAdd, adMax)
};

struct PatrolDeploy : SingleRowDeploy<PatrolDeploy> { // settings of patrols; only row 1 is used
  static constexpr std::string_view TableName = "Other/Patrol";
  int id = 0, goldFac = 0, bookFac = 0, expFac = 0; // factors for the rewards of the highest passed mission
  // Seconds until the rewards can be collected, and until they stop growing.
  int limitTime = 0, maxTime = 0;
  // Rewards of a quick patrol; 1: as many as after maxTime seconds.
  float quickFactor = 0;
  // Quick patrols per day for ads.
  int adQuickCount = 0;
  std::vector<int> diamondQuick; // diamonds for the first, second ... quick patrol of a day
  FIELDS(PatrolDeploy, id, goldFac, bookFac, expFac, limitTime, maxTime, quickFactor, adQuickCount, diamondQuick)
};

struct MonsterCardRewardDeploy : BaseDeploy<MonsterCardRewardDeploy> { // one row for each tab of the library
  static constexpr std::string_view TableName = "Other/MonsterCardReward";
  // needCount: kills that unlock a monster's card; diamond: the reward for it
  int id = 0, needCount = 0, diamond = 0;
  FIELDS(MonsterCardRewardDeploy, id, needCount, diamond)
};
