// Sort order of the hero and gun cards in the city.
#pragma once

#include "game/meta/data/items_tables.h"
#include "game/meta/progression/items_system.h"

#include <algorithm>
#include <tuple>
#include <vector>

// Returns the cards of owned items first, sorted by rarity and level, then the others.
inline std::vector<const ItemsDeploy*> sortedCards(EItemCategory category) {
  std::vector<const ItemsDeploy*> cards = ItemsDeploy::GetListByCategory(category);
  std::ranges::sort(cards, {}, [](const ItemsDeploy* card) {
    const auto owned = ItemsSystem::GetItem(card->id);
    return std::tuple(!owned, owned ? -owned->ra : 0, owned ? -owned->lv : 0, card->id);
  });
  return cards;
}
