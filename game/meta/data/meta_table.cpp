/*
 * Turns pairs of id and count columns into item lists. A pair needs both numbers positive, so {5,
 * 0} adds nothing, and scaling works on the list already filtered.
 */
#include "game/meta/data/meta_table.h"

#include "game/meta/progression/items_system.h"

std::vector<ItemStruct> makeItems(std::initializer_list<ItemColumns> columns) {
  std::vector<ItemStruct> items;
  for (const auto& [itemId, count] : columns)
    if (itemId > 0 && count > 0) items.push_back(ItemsSystem::newStruct(itemId, count));
  return items;
}

std::vector<ItemStruct> makeScaledItems(std::initializer_list<ItemColumns> columns) {
  std::vector<ItemStruct> items = makeItems(columns);
  ItemsSystem::transToLevelDrops(items);
  return items;
}
