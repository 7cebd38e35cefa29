// An item of the player, or a line of a reward or a price; and what else all records share.
#pragma once

#include "engine/base/fields.h"

#include <algorithm>
#include <cstdint>
#include <limits>
#include <vector>

struct ItemStruct {
  int eid = 0; // of an entry of the inventory, never given twice; 0 in rewards and prices
  int itemId = 0;
  int ct = 0;
  int lv = 0; // of a hero or gun; of a chip its word
  int ra = 0; // rarity; of a hero his star
  FIELDS(ItemStruct, eid, itemId, ct, lv, ra)
};

// Of two counts: as many as an entry can hold.
inline int saturatedSum(int a, int b) {
  return static_cast<int>(std::min<int64_t>(int64_t{a} + b, std::numeric_limits<int>::max()));
}

struct ValueKV {
  int id = 0, v = 0;
  FIELDS(ValueKV, id, v)
};

// What came of something that the player asked for.
struct RpcResult {
  int Ret = 0; // 1: done; below 0: why not
  std::vector<ItemStruct> Rewards;
};
