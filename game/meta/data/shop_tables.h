// Tables of the shop: diamonds, gold, daily deals, boxes and ad removal.
#pragma once

#include "game/meta/data/meta_table.h"

struct BuyDiamondDeploy : BaseDeploy<BuyDiamondDeploy> { // diamonds that the store sells
  static constexpr std::string_view TableName = "Shop/BuyDiamond";
  int id = 0;
  std::string productId, icon;
  int rewardId = 0, rewardCount = 0; // what the player gets: item id and amount
  FIELDS(BuyDiamondDeploy, id, productId, icon, rewardId, rewardCount)
};

struct ShopGoldDeploy : BaseDeploy<ShopGoldDeploy> { // gold that the shop sells
  static constexpr std::string_view TableName = "Shop/ShopGold";
  int id = 0;
  std::string icon;
  // levelGold: gold at level 1 of the player; costId, costCount: price
  int levelGold = 0, costId = 0, costCount = 0;
  FIELDS(ShopGoldDeploy, id, icon, levelGold, costId, costCount)

  int GetGoldCount() const; // scaled with the player's level
};

struct ShopGoldFreeDeploy : BaseDeploy<ShopGoldFreeDeploy> { // free gold; row N is the Nth claim of a day
  static constexpr std::string_view TableName = "Shop/ShopGoldFree";
  int id = 0, isAd = 0;
  std::string icon;
  // isAd: 1 if the claim requires an ad; cd: seconds that must pass after the previous claim
  int levelGold = 0, cd = 0;
  FIELDS(ShopGoldFreeDeploy, id, isAd, icon, levelGold, cd)

  int GetGoldCount() const; // scaled with the player's level
};

struct DailyShopDeploy : SingleRowDeploy<DailyShopDeploy> { // settings of the daily deals; only row 1 is used
  static constexpr std::string_view TableName = "Shop/DailyShop";
  // type1Count and so on: number of deals of each DailyShopRewardDeploy::type; refreshDiamond: price of new deals;
  // refreshSec: seconds until the deals are replaced
  int id = 0, type1Count = 0, type2Count = 0, type3Count = 0, type4Count = 0, refreshDiamond = 0, refreshSec = 0;
  FIELDS(DailyShopDeploy, id, type1Count, type2Count, type3Count, type4Count, refreshDiamond, refreshSec)
};

// A possible daily deal. Each day, some of these rows are chosen at random.
struct DailyShopRewardDeploy : BaseDeploy<DailyShopRewardDeploy>, DeployBaseProb {
  static constexpr std::string_view TableName = "Shop/DailyShopRewards";
  int id = 0, type = 0;                           // type: 1 for books, 2 for hero pieces, 3 for gun pieces
  int rewardCount = 0, costId = 0, costCount = 0; // costId, costCount: price; 0: paid with an ad
  FIELDS_AFTER(DeployBaseProb, DailyShopRewardDeploy, id, type, rewardCount, costId, costCount)

  static std::vector<const DailyShopRewardDeploy*> GetDeployList(int type);
};

struct DailyShopDiamondDeploy : BaseDeploy<DailyShopDiamondDeploy> { // free diamonds; row N is the Nth claim of a day
  static constexpr std::string_view TableName = "Shop/DailyShopDiamond";
  // isAd: 1 if the claim requires an ad; cd: seconds that must pass after the previous claim
  int id = 0, isAd = 0, count = 0, cd = 0;
  FIELDS(DailyShopDiamondDeploy, id, isAd, count, cd)
};

// A box in the shop. It contains random rewards.
struct ShopBoxDeploy : BaseDeploy<ShopBoxDeploy> {
  static constexpr std::string_view TableName = "Shop/ShopBox";
  int id = 0;
  std::string name, desc, icon, baodiTxt; // baodiTxt: text about the guaranteed reward
  int rarity = 0;
  std::string openEffect; // effect shown when the box is opened
  // Seconds until the box can be opened for an ad again; 0: never for ads.
  int freeCd = 0;
  std::string rewardTab; // table with the rewards (ShopBoxRewardDeploy)
  // Price of one random reward: a key (item id), or diamonds.
  int costItemId = 0, costDiamond = 0;
  int baodi = 0; // number of random rewards after which a special one is guaranteed; 0: never
  // costDiamond10: diamonds for ten random rewards; needModule: feature that must be unlocked
  int costDiamond10 = 0, needModule = 0;
  FIELDS(ShopBoxDeploy, id, name, desc, icon, baodiTxt, rarity, openEffect, freeCd, rewardTab, costItemId, costDiamond,
         baodi, costDiamond10, needModule)
};

// A possible reward in a shop box. Each box has its own table, see ShopBoxDeploy::rewardTab.
struct ShopBoxRewardDeploy : BaseDeploy<ShopBoxRewardDeploy>, DeployBaseProb {
  int id = 0, rewardId = 0, rewardCount = 0;
  // Whether this is one of the special rewards that the box guarantees after ShopBoxDeploy::baodi random rewards.
  bool isBaodi = false;
  FIELDS_AFTER(DeployBaseProb, ShopBoxRewardDeploy, id, rewardId, rewardCount, isBaodi)

  static std::vector<const ShopBoxRewardDeploy*> GetDeployList(std::string_view tableName);
};

struct NoAdsDeploy : SingleRowDeploy<NoAdsDeploy> { // settings of ad removal; only row 1 is used
  static constexpr std::string_view TableName = "Shop/NoAds";
  int id = 0;
  // Products in the store: Lite, the full version, and the upgrade from Lite to full
  std::string productIdLite, productId, productUpgrade;
  // liteDayFreeCount: rewarded ads that owners of the Lite version can skip per day; diamond: gift for the full version
  int liteDayFreeCount = 0, diamond = 0;
  FIELDS(NoAdsDeploy, id, productIdLite, productId, productUpgrade, liteDayFreeCount, diamond)
};
