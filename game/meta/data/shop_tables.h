// Tables of the shop: diamonds, gold, daily deals, boxes and ad removal.
#pragma once

#include "game/meta/data/meta_table.h"

struct BuyDiamondDeploy : BaseDeploy<BuyDiamondDeploy> {
  static constexpr std::string_view TableName = "Shop/BuyDiamond";
  int id = 0;
  std::string productId, icon;
  int rewardId = 0, rewardCount = 0;
  FIELDS(BuyDiamondDeploy, id, productId, icon, rewardId, rewardCount)
};

struct ShopGoldDeploy : BaseDeploy<ShopGoldDeploy> {
  static constexpr std::string_view TableName = "Shop/ShopGold";
  int id = 0;
  std::string icon;
  int levelGold = 0, costId = 0, costCount = 0;
  FIELDS(ShopGoldDeploy, id, icon, levelGold, costId, costCount)

  int GetGoldCount() const; // scaled with the player's level
};

struct ShopGoldFreeDeploy : BaseDeploy<ShopGoldFreeDeploy> { // row N is the Nth claim of a day
  static constexpr std::string_view TableName = "Shop/ShopGoldFree";
  int id = 0, isAd = 0;
  std::string icon;
  int levelGold = 0, cd = 0;
  FIELDS(ShopGoldFreeDeploy, id, isAd, icon, levelGold, cd)

  int GetGoldCount() const; // scaled with the player's level
};

struct DailyShopDeploy : SingleRowDeploy<DailyShopDeploy> { // only row 1 is used
  static constexpr std::string_view TableName = "Shop/DailyShop";
  int id = 0, type1Count = 0, type2Count = 0, type3Count = 0, type4Count = 0, refreshDiamond = 0, refreshSec = 0;
  FIELDS(DailyShopDeploy, id, type1Count, type2Count, type3Count, type4Count, refreshDiamond, refreshSec)
};

struct DailyShopRewardDeploy : BaseDeploy<DailyShopRewardDeploy>, DeployBaseProb {
  static constexpr std::string_view TableName = "Shop/DailyShopRewards";
  int id = 0, type = 0; // 1 books, 2 hero pieces, 3 gun pieces
  int rewardCount = 0, costId = 0, costCount = 0;
  FIELDS_AFTER(DeployBaseProb, DailyShopRewardDeploy, id, type, rewardCount, costId, costCount)

  static std::vector<const DailyShopRewardDeploy*> GetDeployList(int type);
};

struct DailyShopDiamondDeploy : BaseDeploy<DailyShopDiamondDeploy> { // row N is the Nth claim of a day
  static constexpr std::string_view TableName = "Shop/DailyShopDiamond";
  int id = 0, isAd = 0, count = 0, cd = 0;
  FIELDS(DailyShopDiamondDeploy, id, isAd, count, cd)
};

struct ShopBoxDeploy : BaseDeploy<ShopBoxDeploy> {
  static constexpr std::string_view TableName = "Shop/ShopBox";
  int id = 0;
  std::string name, desc, icon, baodiTxt;
  int rarity = 0;
  std::string openEffect;
  int freeCd = 0;
  std::string rewardTab; // full name of the table of rewards
  int costItemId = 0, costDiamond = 0;
  int baodi = 0; // draws until a reward is guaranteed; 0: never
  int costDiamond10 = 0, needModule = 0;
  FIELDS(ShopBoxDeploy, id, name, desc, icon, baodiTxt, rarity, openEffect, freeCd, rewardTab, costItemId, costDiamond,
         baodi, costDiamond10, needModule)
};

struct ShopBoxRewardDeploy : BaseDeploy<ShopBoxRewardDeploy>, DeployBaseProb {
  int id = 0, rewardId = 0, rewardCount = 0;
  // Whether it is one of the rewards that the box guarantees after ShopBoxDeploy::baodi draws.
  bool isBaodi = false;
  FIELDS_AFTER(DeployBaseProb, ShopBoxRewardDeploy, id, rewardId, rewardCount, isBaodi)

  static std::vector<const ShopBoxRewardDeploy*> GetDeployList(std::string_view tableName);
};

struct NoAdsDeploy : SingleRowDeploy<NoAdsDeploy> { // only row 1 is used
  static constexpr std::string_view TableName = "Shop/NoAds";
  int id = 0;
  std::string productIdLite, productId, productUpgrade;
  int liteDayFreeCount = 0, diamond = 0;
  FIELDS(NoAdsDeploy, id, productIdLite, productId, productUpgrade, liteDayFreeCount, diamond)
};
