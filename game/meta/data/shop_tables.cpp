/*
 * Converts the level-based gold of shop rows into amounts for the player, and selects reward rows
 * by deal type or from a box's own table.
 */
#include "game/meta/data/shop_tables.h"

#include "game/meta/data/items_tables.h"
#include "game/meta/progression/items_system.h"

int ShopGoldDeploy::GetGoldCount() const { return ItemsSystem::transToLevelGold(levelGold); }
int ShopGoldFreeDeploy::GetGoldCount() const { return ItemsSystem::transToLevelGold(levelGold); }

std::vector<const DailyShopRewardDeploy*> DailyShopRewardDeploy::GetDeployList(int type) {
  return Where([&](const DailyShopRewardDeploy& row) { return row.type == type; });
}

std::vector<const ShopBoxRewardDeploy*> ShopBoxRewardDeploy::GetDeployList(std::string_view tableName) {
  std::vector<const ShopBoxRewardDeploy*> rows;
  // Rows whose item is missing from the items table are left out, so the caller can look up the
  // item of each returned row.
  for (const ShopBoxRewardDeploy& row : TableDatabase::Load<ShopBoxRewardDeploy>(tableName))
    if (ItemsDeploy::GetDeploy(row.rewardId)) rows.push_back(&row);
  return rows;
}
