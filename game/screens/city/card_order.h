// The order in which the cards of heroes and guns lie below their pages.
#pragma once

#include "game/meta/data/items_tables.h"
#include "game/meta/progression/items_system.h"

#include <algorithm>
#include <tuple>
#include <vector>

// The player's own come first, the best before the others.
inline std::vector<const ItemsDeploy*> ownedFirst(EItemCategory category) {
  std::vector<const ItemsDeploy*> cards = ItemsDeploy::GetListByCategory(category);
  std::ranges::sort(cards, {}, [](const ItemsDeploy* card) {
    const auto owned = ItemsSystem::GetItem(card->id);
    return std::tuple(!owned, owned ? -owned->ra : 0, owned ? -owned->lv : 0, card->id);
  });
  return cards;
}
