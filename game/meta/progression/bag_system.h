// The contents of the bag window: materials, and pieces of heroes and guns.
#pragma once

#include "game/meta/data/player_data.h"

struct BagSystem {
  static Records<ItemStruct> GetBagList();
  static bool NeedRedTips() { return false; }
};
