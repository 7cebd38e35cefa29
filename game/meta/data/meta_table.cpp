#include "game/meta/data/meta_table.h"

#include "game/meta/progression/items_system.h"

std::vector<ItemStruct> makeItems(std::initializer_list<ItemColumns> columns) {
  std::vector<ItemStruct> lines;
  for (const auto& [itemId, count] : columns)
    if (itemId > 0 && count > 0) lines.push_back(ItemsSystem::newStruct(itemId, count));
  return lines;
}

std::vector<ItemStruct> makeScaledItems(std::initializer_list<ItemColumns> columns) {
  std::vector<ItemStruct> lines = makeItems(columns);
  ItemsSystem::transToLevelDrops(lines);
  return lines;
}
