// Tables of limited-time packages and of the festival.
#pragma once

#include "game/meta/data/meta_table.h"

#include <utility>

// A type of limited-time package.
struct PackageListDeploy : BaseDeploy<PackageListDeploy, EPackageType> {
  static constexpr std::string_view TableName = "Package/PackageList";
  EPackageType id{};
  std::string Name;
  int Group = 0; // only one package of a group is offered at a time
  // Unused.
  bool Single = false;
  // NeedModule: feature that must be unlocked; Time: seconds on sale; CdDay: days until the group's next package
  int NeedModule = 0, Time = 0, CdDay = 0;
  std::string ProductId;
  int dynamicCount = 0; // amount of the hero or gun in the package, and of the pieces that upgrade it
  int reward1 = 0, count1 = 0, reward2 = 0, count2 = 0, reward3 = 0, count3 = 0, reward4 = 0, count4 = 0, reward5 = 0,
      count5 = 0;
  FIELDS(PackageListDeploy, id, Name, Group, Single, NeedModule, Time, CdDay, ProductId, dynamicCount, reward1, count1,
         reward2, count2, reward3, count3, reward4, count4, reward5, count5)

  std::vector<ItemStruct> GetDrops() const;
};

struct FirstRechargeDeploy : SingleRowDeploy<FirstRechargeDeploy> { // gift for the first purchase in the store
  static constexpr std::string_view TableName = "Package/FirstRecharge";
  int id = 0;
  int reward1 = 0, count1 = 0, reward2 = 0, count2 = 0, reward3 = 0, count3 = 0, reward4 = 0, count4 = 0;
  FIELDS(FirstRechargeDeploy, id, reward1, count1, reward2, count2, reward3, count3, reward4, count4)

  std::vector<ItemStruct> GetDrops() const;
};

// A package that is sold on certain days and pays one reward per day.
struct ThreeDayPackageDeploy : BaseDeploy<ThreeDayPackageDeploy> {
  static constexpr std::string_view TableName = "Package/ThreeDayPackage";
  int id = 0;
  std::string start, end; // days such as "2025/1/31"; the sale ends when the day `end` begins
  std::string Icon;       // picture of the package
  // Selects the rewards, see ThreeDayPackageRewardDeploy::idx.
  int RewardIdx = 0;
  FIELDS(ThreeDayPackageDeploy, id, start, end, Icon, RewardIdx)
};

struct ThreeDayPackagePurchaseDeploy : SingleRowDeploy<ThreeDayPackagePurchaseDeploy> { // only row 1 is used
  static constexpr std::string_view TableName = "Package/ThreeDayPackagePurchase";
  int id = 0;
  std::string ProductId, ProductPrice;
  FIELDS(ThreeDayPackagePurchaseDeploy, id, ProductId, ProductPrice)
};

struct ThreeDayPackageRewardDeploy : BaseDeploy<ThreeDayPackageRewardDeploy> {
  static constexpr std::string_view TableName = "Package/ThreeDayPackageReward";
  int id = 0;
  std::string Name;
  int idx = 0; // RewardIdx of the package
  int reward1 = 0, count1 = 0, reward2 = 0, count2 = 0, reward3 = 0, count3 = 0, reward4 = 0, count4 = 0, reward5 = 0,
      count5 = 0;
  FIELDS(ThreeDayPackageRewardDeploy, id, Name, idx, reward1, count1, reward2, count2, reward3, count3, reward4, count4,
         reward5, count5)

  // Returns the rewards of the packages whose RewardIdx is `idx`.
  static std::vector<const ThreeDayPackageRewardDeploy*> GetDeployList(int idx);
  std::vector<ItemStruct> GetDrops() const;
};

struct FestivalDeploy : SingleRowDeploy<FestivalDeploy> { // only row 1 is used
  static constexpr std::string_view TableName = "Package/Festival";
  int id = 0;
  std::string mid_productId, high_productId; // store products: the columns Mid and Plus
  // boxNeed: experience that fills the box after the last level; contDay: days that the festival lasts
  int boxNeed = 0, contDay = 0;
  std::string boxOpenEffect;
  FIELDS(FestivalDeploy, id, mid_productId, high_productId, boxNeed, contDay, boxOpenEffect)
};

// A possible prize in the box after the festival's last level.
struct FestivalFinBoxDeploy : BaseDeploy<FestivalFinBoxDeploy>, DeployBaseProb {
  static constexpr std::string_view TableName = "Package/FestivalFinBox";
  int id = 0, rewardId = 0, rewardCount = 0;
  FIELDS_AFTER(DeployBaseProb, FestivalFinBoxDeploy, id, rewardId, rewardCount)
};

struct FestivalRewardDeploy : BaseDeploy<FestivalRewardDeploy>, DeployBaseProb { // one row for each level
  static constexpr std::string_view TableName = "Package/FestivalReward";
  int id = 0;
  int reward1 = 0, count1 = 0, reward2 = 0, count2 = 0, reward3 = 0, count3 = 0; // columns Free, Mid and Plus
  // needExp: total experience at which the level is reached; costDiamondPerExp: diamonds for a missing point
  int needExp = 0, costDiamondPerExp = 0;
  FIELDS_AFTER(DeployBaseProb, FestivalRewardDeploy, id, reward1, count1, reward2, count2, reward3, count3, needExp,
               costDiamondPerExp)

  static std::vector<const FestivalRewardDeploy*> GetDeployList(); // sorted by level
  ItemStruct GetReward(EFestivalType column) const;
};

// A daily task of the festival.
struct FestivalTaskDeploy : BaseDeploy<FestivalTaskDeploy>, BaseTaskDeploy {
  static constexpr std::string_view TableName = "Package/FestivalTask";
  int id = 0, reward1 = 0, count1 = 0, needItemId = 0; // needItemId: item that the player must own to get the task
  int group = 0;                                       // one task of each group is picked at random per day
  FIELDS_AFTER(BaseTaskDeploy, FestivalTaskDeploy, id, reward1, count1, needItemId, group)

  // Returns the tasks by group: pairs of a group's id and its tasks.
  static std::vector<std::pair<int, std::vector<const FestivalTaskDeploy*>>> GetListGroup();
};
