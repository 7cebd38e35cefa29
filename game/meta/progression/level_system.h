// The player's level, which his experience gives.
#pragma once

#include "game/meta/progression/items_system.h"

#include <functional>

struct LevelSystem {
  static int currLevel(); // at least 1
  static int GetLevel(int experience);
  static int GetLevelExp(int level); // from the beginning
  static float GetLevelPercent();    // of the way to the next level

  static void OnItemChange(const ItemChangeData& data); // grants what new levels give
  // What a level has given, for the reward popup; with adDouble it is given once more.
  static std::vector<ItemStruct> rpcGetRewards(int level, bool adDouble);

  // Tells the player of a new level and what it gave him; the screen puts itself here.
  static inline std::function<void(int level, const std::vector<ItemStruct>& rewards)> ShowLevelUp;
};
