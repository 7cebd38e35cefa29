// An item with its amount, as an inventory entry, a reward or a price. Also other types that all records share.
#pragma once

#include "engine/base/fields.h"

#include <algorithm>
#include <cstdint>
#include <limits>
#include <vector>

struct ItemStruct {
  int eid = 0; // unique id of an inventory entry, never reused; 0 outside the inventory
  int itemId = 0;
  // Amount.
  int ct = 0;
  int lv = 0; // level of a hero or gun; for a chip, the id of its effect
  int ra = 0; // rarity; for a hero, the number of stars
  FIELDS(ItemStruct, eid, itemId, ct, lv, ra)
};

// Adds two amounts, clamped to INT_MAX.
inline int saturatedSum(int a, int b) {
  return static_cast<int>(std::min<int64_t>(int64_t{a} + b, std::numeric_limits<int>::max()));
}

// An id and a number that belongs to it, for example a monster and its kills.
struct ValueKV {
  int id = 0, v = 0;
  FIELDS(ValueKV, id, v)
};

// Result of a function named Rpc..., which performs an action of the player. These functions run on the device, not on
// a server.
struct RpcResult {
  int Ret = 0;                     // 1: success; negative: error code of the function
  std::vector<ItemStruct> Rewards; // items that the player received
};
