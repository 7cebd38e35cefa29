// A gift for the game's start on a platform. It is closed: nobody sees or gets it.
#pragma once

#include "game/meta/data/item_struct.h"

#include <vector>

struct IosRewardSystem {
  static bool CheckOpen() { return false; }
  static bool NeedRedTips() { return true; }
  static bool CheckIsGet();
  static std::vector<ItemStruct> GetDrops();
  static RpcResult RpcGetReward(); // -1: it is taken, -2: it is closed
};
