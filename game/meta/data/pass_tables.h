// Tables of the battle pass, the growth fund and the VIP membership.
#pragma once

#include "game/meta/data/meta_table.h"

// A column of the battle pass.
struct PassportDeploy : BaseDeploy<PassportDeploy, EPassportType> {
  static constexpr std::string_view TableName = "Shop/Passport";
  EPassportType id{};
  std::string name;
  int diamond = 0; // price in diamonds; 0: sold by the store
  std::string productId;
  std::vector<EPassportPermission> permissions;
  FIELDS(PassportDeploy, id, name, diamond, productId, permissions)
};

struct PassportRewardDeploy : BaseDeploy<PassportRewardDeploy> { // one row for each level
  static constexpr std::string_view TableName = "Shop/PassportReward";
  int id = 0;
  int reward1 = 0, count1 = 0, reward2 = 0, count2 = 0, reward3 = 0, count3 = 0; // columns Normal, Low and High
  // Total experience at which the level is reached.
  int needExp = 0;
  FIELDS(PassportRewardDeploy, id, reward1, count1, reward2, count2, reward3, count3, needExp)

  ItemStruct GetReward(EPassportType column) const;
};

// A benefit that a column of the battle pass includes.
struct PassportPermissionDeploy : BaseDeploy<PassportPermissionDeploy, EPassportPermission> {
  static constexpr std::string_view TableName = "Shop/PassportPermissions";
  EPassportPermission id{};
  std::string desc, icon;
  // Size of the benefit, for example how many sweeps it adds per day.
  float param1 = 0;
  FIELDS(PassportPermissionDeploy, id, desc, icon, param1)
};

// A paid column of the growth fund.
struct FundDeploy : BaseDeploy<FundDeploy> {
  static constexpr std::string_view TableName = "Shop/Fund";
  int id = 0, page = 0; // page: group of rewards; there is only page 1
  EFundColumn column{};
  std::string productId;
  FIELDS(FundDeploy, id, page, column, productId)

  static const FundDeploy* GetDeploy(int page, EFundColumn column); // null for the free column
};

// Diamonds for reaching a level of the growth fund.
struct FundRewardDeploy : BaseDeploy<FundRewardDeploy> {
  static constexpr std::string_view TableName = "Shop/FundReward";
  // diamond1 to diamond3: rewards in the columns Free, Mid and High
  int id = 0, level = 0, page = 0, diamond1 = 0, diamond2 = 0, diamond3 = 0;
  FIELDS(FundRewardDeploy, id, level, page, diamond1, diamond2, diamond3)

  static const FundRewardDeploy* GetDeployByLevel(int page, int level);
  static std::vector<const FundRewardDeploy*> GetDeployList(int page);
  int GetRewardCount(EFundColumn column) const; // diamonds in the column
};

struct VipDeploy : SingleRowDeploy<VipDeploy> { // only row 1 is used
  static constexpr std::string_view TableName = "Shop/Vip";
  // day: length of the membership in days
  int id = 0, day = 0;
  std::string productId;
  FIELDS(VipDeploy, id, day, productId)
};

struct VipPermissionDeploy : BaseDeploy<VipPermissionDeploy> { // the id is an EVipPermission
  static constexpr std::string_view TableName = "Shop/VipPermissions";
  int id = 0;
  std::string desc, icon;
  // Size of the benefit, for example how many revivals it adds.
  float param1 = 0;
  int sort = 0;
  FIELDS(VipPermissionDeploy, id, desc, icon, param1, sort)

  static std::vector<const VipPermissionDeploy*> GetDeployList(); // in display order
};
