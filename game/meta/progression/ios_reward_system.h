// A gift that celebrates the game's launch on iOS. It is disabled, so no player sees or gets it.
#pragma once

#include "game/meta/data/item_struct.h"

#include <vector>

struct IosRewardSystem {
  static bool CheckOpen() { return false; } // whether the event is enabled
  static bool NeedRedTips() { return true; }
  static bool CheckIsGet();                  // whether the player has claimed the gift
  static std::vector<ItemStruct> GetDrops(); // contents of the gift
  static RpcResult RpcGetReward();           // -1: already claimed, -2: disabled
};
