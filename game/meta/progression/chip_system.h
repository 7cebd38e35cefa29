// Chips, which give heroes special effects in battle. Manages the library of chip effects ("words") that the player has
// found, the chip sets ("suits") that heroes use, and merging chips into better ones. A chipEid is the id of a chip's
// entry in the inventory.
#pragma once

#include "game/meta/progression/items_system.h"

struct ChipSystem {
  static ChipStruct& GetData();
  static Records<ItemStruct> GetChipList();
  static void OnItemChange(const ItemChangeData& data); // adds the effects of new chips to the library
  static void GmAddChipAll();                           // developer command: adds a chip with each effect

  // ---- library: all chip effects that the player ever owned
  static bool CheckChipInLib(int effectId);
  // Returns the number of effects in the library.
  static int GetActiveLibCount();
  static bool CheckLibHasRarity(int rarity); // whether the library contains an effect of this rarity

  // ---- chip sets ("suits"); the current one is used in battles
  static bool CheckSlotOpen(int slotId); // whether the slot is unlocked
  static int GetCurSuitId() { return GetData().suit; }
  static ChipSuitStruct& GetSuitData(int suitId);                        // creates the set on first use
  static std::shared_ptr<ChipSlotStruct> GetCurSuitSlotData(int slotId); // null if the slot was never used
  static int GetEmptySlotCount(int suitId);                              // unlocked slots without a chip
  static std::vector<int> GetCurrSuitChipIds();                          // effect ids of the chips in the current set
  // Returns the ids of all sets that contain the chip.
  static std::vector<int> GetEquippingSuitId(int chipEid);
  static void RpcSwitchSuit(int suitId); // makes the set the current one
  // Puts a chip into a slot of the set. 1: done, -1: no such chip, -2: the slot is locked, -4: another slot has a chip
  // of the same group, -11: the chip can't leave its old slot
  static int RpcEquipChip(int suitId, int chipEid, int slotId);
  static int RpcUnEquipChip(int suitId, int chipEid); // 1: done, -3: the chip is not in the set

  // ---- locks: locked chips are never merged
  static bool IsChipLocking(int chipEid);
  static int RpcLockChip(int chipEid);   // 1: done, -1: no such chip
  static int RpcUnlockChip(int chipEid); // 1: done, -1: it is not locked

  // ---- merging: several chips become one chip of the next rarity
  // A chip that a merge creates. Its effect is picked at random later.
  struct PrepareMergeAddInfo {
    int rarity = 0;
  };
  // The chips that a merge removes, and those that it adds.
  struct PrepareMergeChipInfo {
    Records<ItemStruct> delList;
    std::vector<PrepareMergeAddInfo> addList;
  };
  static Records<ItemStruct> GetFreeChips(); // chips that can be merged: neither locked nor in a set
  // Returns what merging these chips would remove and add.
  static PrepareMergeChipInfo PrepareMergeData(const Records<ItemStruct>& freeChips);
  static bool CheckCanAutoMerge();      // whether enough free chips of one rarity can be merged
  static RpcResult RpcAutoMergeChips(); // -1: a chip could not be removed
  // Grants a chip with a random effect of this rarity. Errors: -2: there is no such effect, -3: the chip was not added
  static RpcResult RpcAddChip(int rarity, EReason reason);

  static constexpr int MIN_REFINE_RARITY = 4; // lowest rarity at which a chip's effect can be replaced
  // Replaces the chip's effect with another one of the same rarity. 1: done, -1: no such chip, -2: the player has no
  // refining item, -3: there is no other effect, -10: the chip's effect is unknown, -11: its rarity is too low.
  static int RpcRandomChipWord(int chipEid);

  // ---- red dots
  static bool CheckEquipRedTips(int chipEid); // whether the chip would improve the current set
  static bool NeedRedTips();
};
