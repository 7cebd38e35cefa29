// Chips: the words that the player has found, the suits of chips that his heroes wear, and how chips become better
// ones.
#pragma once

#include "game/meta/progression/items_system.h"

struct ChipSystem {
  static ChipStruct& GetData();
  static Records<ItemStruct> GetChipList();
  static void OnItemChange(const ItemChangeData& data); // remembers words
  static void GmAddChipAll();                           // one of each word, for developers

  // ---- words that he has ever had
  static bool CheckChipInLib(int wordId);
  static int GetActiveLibCount();
  static bool CheckLibHasRarity(int rarity);

  // ---- suits
  static bool CheckSlotOpen(int slotId);
  static int GetCurSuitId() { return GetData().suit; }
  static ChipSuitStruct& GetSuitData(int suitId);                        // an empty one when he has never used it
  static std::shared_ptr<ChipSlotStruct> GetCurSuitSlotData(int slotId); // null when it was never used
  static int GetEmptySlotCount(int suitId);
  static std::vector<int> GetCurrSuitChipIds(); // words
  static std::vector<int> GetEquippingSuitId(int chipEid);
  static void RpcSwitchSuit(int suitId);
  // 1; -1: no such chip, -2: the slot is closed, -4: another slot has a chip of its group, -11: it can't leave its slot
  static int RpcEquipChip(int suitId, int chipEid, int slotId);
  static int RpcUnEquipChip(int suitId, int chipEid); // 1; -3: the suit has no such chip

  // ---- locks: what is locked stays when chips are merged
  static bool IsChipLocking(int eid);
  static int RpcLockChip(int eid);   // 1; -1: no such chip
  static int RpcUnlockChip(int eid); // 1; -1: it is not locked

  // ---- merging several into one of the next rarity
  struct PrepareMergeAddInfo {
    int rarity = 0;
  };
  struct PrepareMergeChipInfo {
    Records<ItemStruct> delList;
    std::vector<PrepareMergeAddInfo> addList;
  };
  static Records<ItemStruct> GetFreeChips(); // neither locked nor worn
  static PrepareMergeChipInfo PrepareMergeData(const Records<ItemStruct>& freeChips);
  static bool CheckCanAutoMerge();
  static RpcResult RpcAutoMergeChips(); // -1: a chip could not be taken
  // -2: no such word, -3: it was not granted
  static RpcResult RpcAddChip(int rarity, EReason reason);

  static constexpr int MIN_REFINE_RARITY = 4; // the lowest rarity whose word can be drawn anew
  // Another word of the same rarity. 1; -1: no such chip, -10: its word is unknown, -11: its rarity is too low,
  // -2: the tool for it is missing, -3: there is no other word.
  static int RpcRandomChipWord(int chipEid);

  // ---- red points
  static bool CheckEquipRedTips(int chipEid); // the suit would be better with it
  static bool NeedRedTips();
};
