/*
 * Turns the reward columns of the sign-in, rating and prize wheel tables into items. Wheel prizes
 * go through scaleToLevel, which treats adapter books separately. A wheel box names its own prize
 * table, whose rows are filtered before the caller gets them.
 */
#include "game/meta/data/activity_tables.h"

#include "game/meta/data/items_tables.h"
#include "game/meta/progression/items_system.h"

namespace {

// Scales the amount with the player's level. Adapter books, a placeholder for hero books, become books of a single
// tier, because only one item can be returned.
ItemStruct scaleToLevel(int itemId, int count) {
  if (itemId != ItemId(EValueType::AdapterBook)) {
    // transToLevelDrops changes a list in place, so the single item is wrapped in one. front()
    // relies on the list not being empty afterwards.
    std::vector<ItemStruct> items{ItemsSystem::newStruct(itemId, count)};
    ItemsSystem::transToLevelDrops(items);
    return items.front();
  }
  // Book types count from 1 and tiers from 0, so type 1 becomes tier 0. The tier is chosen anew on
  // each call, so a prize that is shown and then granted must come from the same call.
  const int tier = ItemsSystem::RandomBookType() - 1;
  const int books = ItemsSystem::ConvertBooksHighest(tier, ItemsSystem::transToLevelBook(count));
  return ItemsSystem::newStruct(ItemsSystem::ConvertBookIdxToItemId(tier), books);
}

} // namespace

std::vector<ItemStruct> SignDeploy::GetDrops() const {
  return makeScaledItems({{reward1, count1}, {reward2, count2}, {reward3, count3}, {reward4, count4}});
}

std::vector<ItemStruct> CommentDeploy::GetDrops() const {
  return makeItems({{reward1, count1}, {reward2, count2}, {reward3, count3}});
}

// ---- prize wheel

std::vector<const RouletteBoxRewardDeploy*> RouletteBoxRewardDeploy::GetDeployList(std::string_view tableName) {
  std::vector<const RouletteBoxRewardDeploy*> rows;
  // Rows whose item doesn't exist are left out. The pointers refer to the loaded table, not to
  // copies.
  for (const RouletteBoxRewardDeploy& row : TableDatabase::Load<RouletteBoxRewardDeploy>(tableName))
    if (ItemsDeploy::GetDeploy(row.rewardId)) rows.push_back(&row);
  return rows;
}

std::vector<const RouletteBoxRewardDeploy*> RouletteBoxDeploy::GetRewardList() const {
  return RouletteBoxRewardDeploy::GetDeployList("Other/" + rewardTab);
}

ItemStruct RouletteBoxRewardDeploy::GetDrop() const { return scaleToLevel(rewardId, rewardCount); }
ItemStruct RouletteRewardsDeploy::GetDrop() const { return scaleToLevel(reward1, count1); }
