// Tables of the sign-in calendar, the rating reward and the daily prize wheel.
#pragma once

#include "game/meta/data/meta_table.h"

struct SignDeploy : BaseDeploy<SignDeploy> { // one row for each day of the sign-in calendar
  static constexpr std::string_view TableName = "Other/Sign";
  int id = 0;
  int reward1 = 0, count1 = 0, reward2 = 0, count2 = 0, reward3 = 0, count3 = 0, reward4 = 0, count4 = 0;
  FIELDS(SignDeploy, id, reward1, count1, reward2, count2, reward3, count3, reward4, count4)

  static int getMaxDay() { return GetTable().Count(); } // number of days in the calendar
  std::vector<ItemStruct> GetDrops() const;             // rewards of the day
};

struct CommentDeploy : SingleRowDeploy<CommentDeploy> { // the window that asks for a store rating; only row 1 is used
  static constexpr std::string_view TableName = "Other/Comment";
  int id = 0;
  std::string desc, desc2;
  int reward1 = 0, count1 = 0, reward2 = 0, count2 = 0, reward3 = 0, count3 = 0;
  FIELDS(CommentDeploy, id, desc, desc2, reward1, count1, reward2, count2, reward3, count3)

  std::vector<ItemStruct> GetDrops() const;
};

struct RouletteDeploy : SingleRowDeploy<RouletteDeploy> { // settings of the prize wheel; only row 1 is used
  static constexpr std::string_view TableName = "Other/Roulette";
  // adCd: seconds between two spins; dailyCount: spins per day; boxNeed: spins after which the day's box can be opened
  int id = 0, adCd = 0, dailyCount = 0, boxNeed = 0;
  FIELDS(RouletteDeploy, id, adCd, dailyCount, boxNeed)
};

// A possible prize in a box of the prize wheel. Each box has its own table, see RouletteBoxDeploy::rewardTab.
struct RouletteBoxRewardDeploy : BaseDeploy<RouletteBoxRewardDeploy>, DeployBaseProb {
  int id = 0, rewardId = 0, rewardCount = 0;
  FIELDS_AFTER(DeployBaseProb, RouletteBoxRewardDeploy, id, rewardId, rewardCount)

  static std::vector<const RouletteBoxRewardDeploy*> GetDeployList(std::string_view tableName);
  ItemStruct GetDrop() const; // the prize, with its amount scaled to the player's level
};

struct RouletteBoxDeploy : BaseDeploy<RouletteBoxDeploy> {
  static constexpr std::string_view TableName = "Other/RouletteBox";
  int id = 0;
  std::string Name;
  // Id of the feature that must be unlocked first; 0: none.
  int NeedModule = 0;
  std::string IconClose, IconOpen, rewardTab, openEffect; // rewardTab: the box's table of prizes
  FIELDS(RouletteBoxDeploy, id, Name, NeedModule, IconClose, IconOpen, rewardTab, openEffect)

  std::vector<const RouletteBoxRewardDeploy*> GetRewardList() const;
};

struct RouletteRewardsDeploy : BaseDeploy<RouletteRewardsDeploy>, DeployBaseProb { // a segment of the prize wheel
  static constexpr std::string_view TableName = "Other/RouletteRewards";
  int id = 0, reward1 = 0, count1 = 0;
  FIELDS_AFTER(DeployBaseProb, RouletteRewardsDeploy, id, reward1, count1)

  ItemStruct GetDrop() const; // the prize, with its amount scaled to the player's level
};
