/*
 * Picks the player's items that the bag shows, by their category in the items table.
 */
#include "game/meta/progression/bag_system.h"

#include "game/meta/data/items_tables.h"
#include "game/meta/progression/items_system.h"

Records<ItemStruct> BagSystem::GetBagList() {
  using enum EItemCategory;
  Records<ItemStruct> items;
  const auto& rows = ItemsDeploy::GetTable();
  for (const auto& item : ItemsSystem::playerItems()) {
    // Entries with an amount of 0 and items without a table row are left out.
    const ItemsDeploy* row = item->ct > 0 ? rows.GetSection(item->itemId) : nullptr;
    if (row && (row->category == NormalItem || row->category == HeroDebris || row->category == GunDebris))
      items.push_back(item);
  }
  return items;
}
