// The contents of the bag window: materials, and pieces of heroes and guns.
#pragma once

#include "game/meta/data/player_data.h"

struct BagSystem {
  static Records<ItemStruct> GetBagList(); // the materials and pieces that the player owns
  // The bag never shows a red dot.
  static bool NeedRedTips() { return false; }
};
