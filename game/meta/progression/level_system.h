// The player's level, which his experience gives.
#pragma once

#include "game/meta/progression/items_system.h"

struct LevelSystem {
  static int currLevel(); // at least 1
  static int GetLevel(int experience);
  static int GetLevelExp(int level);                    // from the beginning
  static void OnItemChange(const ItemChangeData& data); // grants what new levels give
};
