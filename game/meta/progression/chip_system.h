// Chips: the words that the player has found, and the suits of chips that his heroes wear.
#pragma once

#include "game/meta/progression/items_system.h"

struct ChipSystem {
  static void OnItemChange(const ItemChangeData& data); // remembers words

  static bool CheckChipInLib(int wordId);
  static int GetActiveLibCount();
  static bool CheckLibHasRarity(int rarity);
  static bool IsChipLocking(int eid);

  static bool CheckSlotOpen(int slotId);
  static ChipSuitStruct& GetSuitData(int suitId);                        // an empty one when he has never used it
  static std::shared_ptr<ChipSlotStruct> GetCurSuitSlotData(int slotId); // null when it was never used
  static int GetEmptySlotCount(int suitId);
  static std::vector<int> GetCurrSuitChipIds(); // words
  static std::vector<int> GetEquippingSuitId(int chipEid);
  static bool CheckEquipRedTips(int chipEid); // the suit would be better with it
};
