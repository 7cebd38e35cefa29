// What the bag shows: things that are used elsewhere.
#pragma once

#include "game/meta/data/player_data.h"

struct BagSystem {
  static Records<ItemStruct> GetBagList();
  static bool NeedRedTips() { return false; }
};
