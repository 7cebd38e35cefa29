// Chips: the library of words (effects) that the player has found, the suits of chips that his heroes wear, and merging
// chips into better ones.
#pragma once

#include "game/meta/progression/items_system.h"

struct ChipSystem {
  static ChipStruct& GetData();
  static Records<ItemStruct> GetChipList();
  static void OnItemChange(const ItemChangeData& data); // adds the words of new chips to the library
  static void GmAddChipAll();                           // developer command: adds a chip of each word

  // ---- library: all words that the player ever owned
  static bool CheckChipInLib(int effectId);
  static int GetActiveLibCount();
  static bool CheckLibHasRarity(int rarity);

  // ---- suits
  static bool CheckSlotOpen(int slotId);
  static int GetCurSuitId() { return GetData().suit; }
  static ChipSuitStruct& GetSuitData(int suitId);                        // creates it on first use
  static std::shared_ptr<ChipSlotStruct> GetCurSuitSlotData(int slotId); // null if the slot was never used
  static int GetEmptySlotCount(int suitId);
  static std::vector<int> GetCurrSuitChipIds(); // word ids of its chips
  static std::vector<int> GetEquippingSuitId(int chipEid);
  static void RpcSwitchSuit(int suitId);
  // 1: done, -1: no such chip, -2: the slot is locked, -4: another slot has a chip of the same group, -11: the chip
  // can't leave its old slot
  static int RpcEquipChip(int suitId, int chipEid, int slotId);
  static int RpcUnEquipChip(int suitId, int chipEid); // 1: done, -3: the suit has no such chip

  // ---- locks: locked chips are never merged
  static bool IsChipLocking(int chipEid);
  static int RpcLockChip(int chipEid);   // 1; -1: no such chip
  static int RpcUnlockChip(int chipEid); // 1: done, -1: it is not locked

  // ---- merging several into one of the next rarity
  struct PrepareMergeAddInfo {
    int rarity = 0;
  };
  struct PrepareMergeChipInfo {
    Records<ItemStruct> delList;
    std::vector<PrepareMergeAddInfo> addList;
  };
  static Records<ItemStruct> GetFreeChips(); // neither locked nor in a suit
  static PrepareMergeChipInfo PrepareMergeData(const Records<ItemStruct>& freeChips);
  static bool CheckCanAutoMerge();
  static RpcResult RpcAutoMergeChips(); // -1: a chip could not be removed
  // Adds a chip with a random word of the rarity. -2: there is no such word, -3: the chip was not added.
  static RpcResult RpcAddChip(int rarity, EReason reason);

  static constexpr int MIN_REFINE_RARITY = 4; // lowest rarity whose word can be replaced
  // Replaces the chip's word with another one of the same rarity. 1: done, -1: no such chip, -2: no refining item, -3:
  // there is no other word, -10: the chip's word is unknown, -11: its rarity is too low.
  static int RpcRandomChipWord(int chipEid);

  // ---- red dots
  static bool CheckEquipRedTips(int chipEid); // whether it would improve the current suit
  static bool NeedRedTips();
};
