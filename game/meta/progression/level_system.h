// The player's level, which depends on his experience.
#pragma once

#include "game/meta/progression/items_system.h"

#include <functional>

struct LevelSystem {
  static int currLevel(); // at least 1
  static int GetLevel(int experience);
  static int GetLevelExp(int level); // total experience that the level needs
  static float GetLevelPercent();    // progress to the next level; 1 means that it is reached

  static void OnItemChange(const ItemChangeData& data); // grants the rewards of new levels
  // Returns the rewards of a level for the popup. With adDouble, grants them a second time, because the player has
  // watched an ad.
  static std::vector<ItemStruct> rpcGetRewards(int level, bool adDouble);

  // Shows a new level and its rewards. Set by the UI.
  static inline std::function<void(int level, const std::vector<ItemStruct>& rewards)> ShowLevelUp;
};
