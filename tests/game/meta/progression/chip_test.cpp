/*
 * Checks how chips are equipped, merged and refined, and how the slots for them open. A test
 * creates chips with chosen affixes, keeps their entity ids for the equip, lock and refine calls,
 * and compares return codes and the resulting suits. The affixes a player has discovered are
 * remembered apart from the chips and open slots. Some tests replace the affix table halfway,
 * after the chips exist, to reach cases that the first table can't produce.
 */
#include "game/meta/progression/chip_system.h"
#include "game/meta/progression/random_helper.h"
#include "tests/game/meta/lobby.h"

namespace {

// A chip has an affix, which the tables call a word. The first digit of an affix's id is its rarity, the second one its
// group. A suit is a set of chips that the player equips together.
struct ChipTest : LobbyTest {
  ChipTest() {
    setTable("Powerup/ChipList",
             "id Rarity Group\n11 1 1\n12 1 2\n13 1 3\n21 2 1\n22 2 2\n31 3 1\n41 4 1\n42 4 2\n43 4 3\n");
    setTable("Powerup/ChipMerge", "id mergeNeed\n1 3\n2 2\n4 2\n");
    setTable("Powerup/ChipSlot", "id openCond param1\n1 None _\n2 None _\n3 ChipLibCount 5\n4 ChipGold _\n5 Vip _\n");
    loginNewPlayer();
  }
  ~ChipTest() override { RandomHelper::ForcedDraws.clear(); }

  // The affix is stored as the item's level (lv) and its first digit as the rarity (ra): 42 / 10 =
  // 4. Returns the entity id of the new chip, which differs between chips with the same affix.
  static int addChip(int affix) {
    return ItemsSystem::AddItem(EReason::GM, EValueType::Chip, 1, affix, affix / 10)[0].eid;
  }
  static std::string equippedChips(int suit) {
    std::string slots;
    for (const auto& slot : ChipSystem::GetSuitData(suit).chips)
      slots += std::to_string(slot->slotId) + ":" + std::to_string(slot->eid) + " ";
    return slots;
  }
  static std::string slotText(int slot, int eid) { return std::to_string(slot) + ":" + std::to_string(eid) + " "; }
};

TEST_F(ChipTest, AllowsOneChipPerGroupInSuit) {
  const int first = addChip(11), second = addChip(12), better = addChip(21);
  EXPECT_EQ(ChipSystem::RpcEquipChip(0, 999, 1), -1);
  // Slot 3 opens after five discovered affixes, and the player has three.
  EXPECT_EQ(ChipSystem::RpcEquipChip(0, first, 3), -2);
  EXPECT_EQ(ChipSystem::RpcEquipChip(0, first, 1), 1);
  EXPECT_EQ(ChipSystem::RpcEquipChip(0, second, 2), 1);
  // Affix 21 belongs to group 1, like affix 11 in slot 1. In slot 2 it would leave the suit with
  // two chips of one group.
  EXPECT_EQ(ChipSystem::RpcEquipChip(0, better, 2), -4);
  EXPECT_EQ(equippedChips(0), slotText(1, first) + slotText(2, second));
  EXPECT_EQ(ChipSystem::RpcEquipChip(0, first, 2), 1);
  EXPECT_EQ(equippedChips(0), slotText(1, second) + slotText(2, first)) << "the chips swap slots";
  EXPECT_TRUE(ChipSystem::CheckEquipRedTips(better));
  EXPECT_EQ(ChipSystem::RpcEquipChip(0, better, 2), 1);
  EXPECT_EQ(equippedChips(0), slotText(1, second) + slotText(2, better)) << "it replaces the chip of the same group";
  // Affix 11 has a lower rarity than affix 21, which holds the place of group 1 now, so it isn't
  // recommended.
  EXPECT_FALSE(ChipSystem::CheckEquipRedTips(first));

  EXPECT_EQ(ChipSystem::RpcEquipChip(1, better, 1), 1);
  EXPECT_EQ(ChipSystem::GetEquippingSuitId(better), (std::vector{0, 1}));
  EXPECT_EQ(ChipSystem::RpcUnEquipChip(0, better), 1);
  EXPECT_EQ(ChipSystem::RpcUnEquipChip(0, better), -3);
  // This list holds affixes, not entity ids.
  EXPECT_EQ(ChipSystem::GetCurrSuitChipIds(), std::vector{12});
  ChipSystem::RpcSwitchSuit(1);
  EXPECT_EQ(ChipSystem::GetCurrSuitChipIds(), std::vector{21});
}

TEST_F(ChipTest, UnlocksSlotsByDiscoveredWords) {
  // Returns a digit for each of the six slots: 1: open, 0: locked.
  const auto openSlots = [] {
    int slots = 0;
    for (int slot = 1; slot <= 6; ++slot) slots = slots * 10 + ChipSystem::CheckSlotOpen(slot);
    return slots;
  };
  for (const int affix : {11, 12, 13, 21}) addChip(affix);
  EXPECT_EQ(openSlots(), 110000);
  // This is the fifth affix, which opens slot 3, and the first one of rarity 4, which opens slot
  // 4. Slot 5 needs VIP, and the table has no slot 6.
  const int gold = addChip(41);
  EXPECT_EQ(openSlots(), 111100);
  ItemsSystem::costItemById(EReason::GM, gold, 1);
  EXPECT_EQ(openSlots(), 111100) << "discovered words stay in the library";
  EXPECT_EQ(ChipSystem::GetEmptySlotCount(0), 4);
}

TEST_F(ChipTest, IgnoresSlotLockedAfterVipEnds) {
  VipStruct& vip = Player::Get(&PlayerData::vip);
  vip.inVip = true;
  vip.endTime = now + 86400;
  const int chip = addChip(11);
  // Slots 1 and 2 get affixes 12 and 13, of groups 2 and 3, which leaves group 1 for the chip in
  // slot 5.
  for (const int slot : {1, 2}) ChipSystem::RpcEquipChip(0, addChip(10 + slot + 1), slot);
  EXPECT_EQ(ChipSystem::RpcEquipChip(0, chip, 5), 1);
  EXPECT_TRUE(ChipSystem::CheckEquipRedTips(addChip(21)));
  // The inVip flag stays set, so the end time alone has to lock the slot.
  vip.endTime = now - 1;
  EXPECT_FALSE(ChipSystem::CheckEquipRedTips(addChip(21))) << "the slot is locked";
  ChipSystem::RpcUnEquipChip(0, chip);
  EXPECT_FALSE(ChipSystem::CheckEquipRedTips(chip));
  // Slot 5 is empty but locked, and slot 3 is locked too, since four affixes were discovered and
  // it needs five.
  EXPECT_EQ(ChipSystem::GetEmptySlotCount(0), 0);
}

TEST_F(ChipTest, MergesSpareChipsIntoNextRarity) {
  std::vector<int> chips;
  for (int i = 0; i < 9; ++i) chips.push_back(addChip(i % 2 ? 11 : 12));
  const int second = addChip(21);
  EXPECT_EQ(ChipSystem::RpcLockChip(chips[0]), 1);
  EXPECT_EQ(ChipSystem::RpcLockChip(chips[0]), 1);
  EXPECT_EQ(ChipSystem::RpcUnlockChip(chips[0]), 1);
  ChipSystem::RpcEquipChip(2, chips[1], 1);
  // One chip of rarity 1 is equipped, in a suit that isn't the current one, which leaves 8 spare.
  // At 3 per merge they make 2 new chips and leave 2 over: 10 chips - 6 + 2 = 6.
  const RpcResult merged = ChipSystem::RpcAutoMergeChips();
  EXPECT_EQ(merged.Ret, 1);
  ASSERT_EQ(merged.Rewards.size(), 2u);
  EXPECT_EQ(merged.Rewards[0].ra, 2);
  for (const int kept : {chips[0], chips[1], chips[8], second}) EXPECT_TRUE(ItemsSystem::getItemByEid(kept));
  EXPECT_EQ(ChipSystem::GetChipList().size(), 6u);
  EXPECT_TRUE(ChipSystem::CheckCanAutoMerge()) << "the merged chips can merge again";
}

TEST_F(ChipTest, DoesNotMergeHighestRarity) {
  for (int i = 0; i < 4; ++i) addChip(41); // the table has no affixes of rarity 5, so chips of rarity 4 can't be merged
  EXPECT_FALSE(ChipSystem::CheckCanAutoMerge());
  const RpcResult merged = ChipSystem::RpcAutoMergeChips();
  // Having nothing to merge counts as success with no rewards.
  EXPECT_EQ(merged.Ret, 1);
  EXPECT_TRUE(merged.Rewards.empty());
  EXPECT_EQ(ChipSystem::GetChipList().size(), 4u);
}

TEST_F(ChipTest, RefiningAvoidsGroupsInSuit) {
  const int chip = addChip(41), other = addChip(42), low = addChip(31);
  const auto refiningItems = [] { return ItemsSystem::GetItemCount(EValueType::ChipRefiningItem); };
  EXPECT_EQ(ChipSystem::RpcRandomChipWord(chip), -2);
  ItemsSystem::AddItem(EReason::GM, EValueType::ChipRefiningItem, 3);
  EXPECT_EQ(ChipSystem::RpcRandomChipWord(999), -1);
  EXPECT_EQ(ChipSystem::RpcRandomChipWord(low), -11);
  ChipSystem::RpcEquipChip(0, chip, 1);
  ChipSystem::RpcEquipChip(0, other, 2);
  // The new affix must differ from 41 and avoid group 2, which the other chip holds, so 43 is the
  // one possible result.
  EXPECT_EQ(ChipSystem::RpcRandomChipWord(chip), 1);
  EXPECT_EQ(ItemsSystem::getItemByEid(chip)->lv, 43);
  EXPECT_TRUE(ChipSystem::CheckChipInLib(43));

  setTable("Powerup/ChipList", "id Rarity Group\n42 4 2\n43 4 3\n");
  // The chip already has 43, and 42 would repeat the other chip's group, so nothing is left to
  // draw. The failure costs no item: of the 3, one was spent on the success above.
  EXPECT_EQ(ChipSystem::RpcRandomChipWord(chip), -3);
  EXPECT_EQ(refiningItems(), 2);
}

TEST_F(ChipTest, IgnoresChipsWithUnknownWords) {
  const int chip = addChip(11);
  ChipSystem::RpcEquipChip(0, chip, 1);
  addChip(12);
  setTable("Powerup/ChipList", "id Rarity Group\n12 1 2\n");
  // The chip with affix 12 is still known and can fill a free slot. The one with affix 11 must
  // neither give a tip nor break the merge.
  EXPECT_TRUE(ChipSystem::NeedRedTips());
  EXPECT_FALSE(ChipSystem::CheckEquipRedTips(chip));
  EXPECT_EQ(ChipSystem::RpcRandomChipWord(chip), -10);
  EXPECT_EQ(ChipSystem::RpcAutoMergeChips().Ret, 1);
}

} // namespace
