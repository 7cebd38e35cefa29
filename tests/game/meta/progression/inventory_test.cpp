/*
 * Checks how items enter and leave a player's inventory and what follows from that: conversions,
 * level-ups and hero attack. The fixture logs in a new player and records change events as text,
 * which the first test compares with the list that AddItem returns. The two can differ, so both
 * are checked. Tests that need simple numbers replace a table before the call that reads it.
 */
#include "engine/base/text.h"
#include "game/meta/progression/hero_system.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/progression/level_system.h"
#include "game/meta/progression/random_helper.h"
#include "game/shell/game_event.h"
#include "tests/game/meta/lobby.h"

using namespace engine;

namespace {

struct InventoryTest : LobbyTest, EventReceiver {
  std::string changes; // "item:change" for each event, in order

  // The login comes before the registration, so items granted by the login do not show up in
  // changes.
  InventoryTest() {
    loginNewPlayer();
    GameEventCenter::Add(GameEvent::OnItemChange, this, &InventoryTest::OnItemChange);
  }
  void OnItemChange(const ItemChangeData& data) { changes += formatText("{0}:{1} ", data.item->itemId, data.change); }

  static std::string addItem(ItemId item, int count) {
    std::string granted;
    for (const ItemStruct& reward : ItemsSystem::AddItem(EReason::GM, item, count))
      granted += formatText("{0}x{1} ", reward.itemId, reward.ct);
    return granted;
  }
};

TEST_F(InventoryTest, GrantsItemsByCategory) {
  // The rows share one player, so their order matters: the first 602 row grants the hero and makes
  // the second a duplicate. Item 501 is converted at once because a new player already owns it.
  // Three of 102 yield one, and a further one yields nothing. A zero count, an unknown id and a
  // negative count cause neither a reward nor an event.
  const struct {
    int item, count;
    const char *granted, *changes;
  } cases[] = {
      {2, 50, "2x50 ", "2:50 "},
      {2, 5, "2x5 ", "2:5 "},
      {602, 1, "602x1 ", "602:1 "},
      // A hero that the player already owns is converted to hero pieces, as many as its first star costs.
      {602, 1, "602x1 1602x20 ", "1602:20 "},
      {501, 1, "501x1 1501x100 ", "1501:100 "},
      {102, 3, "102x1 ", "102:1 "},
      {102, 1, "", ""},
      {106, 0, "", ""},
      {9999, 1, "", ""},
      {2, -1, "", ""},
      {801, 2, "23x1 23x1 ", "23:1 23:1 "},
      // Item 10, the adapter book, is replaced by the books that the player's heroes need: item 11 for a new player.
      {10, 6, "11x6 ", "11:6 "},
  };
  for (const auto& c : cases) {
    changes.clear();
    EXPECT_EQ(addItem(c.item, c.count), c.granted) << c.item;
    EXPECT_EQ(changes, c.changes) << c.item;
  }
  // 50 + 5: the row with -1 took nothing away.
  EXPECT_EQ(ItemsSystem::GetItemCount(EValueType::Gold), 55);
  // Chips do not stack, so the two from item 801 are separate entries.
  EXPECT_EQ(ItemsSystem::GetItemsByCategory(EItemCategory::Chip).size(), 2u);
  EXPECT_FALSE(Player::data()->chip->libs.empty());
}

TEST_F(InventoryTest, RejectsCostAboveBalance) {
  addItem(EValueType::Diamond, 10);
  EXPECT_FALSE(ItemsSystem::costItem(EReason::GM, EValueType::Diamond, 11));
  EXPECT_EQ(ItemsSystem::GetItemCount(EValueType::Diamond), 10);
  EXPECT_TRUE(ItemsSystem::costItem(EReason::GM, EValueType::Diamond, 10));
  // An entry is removed when its count reaches zero, so GetItem must be checked before its result
  // is used.
  EXPECT_FALSE(ItemsSystem::GetItem(EValueType::Diamond));
  EXPECT_FALSE(ItemsSystem::costItem(EReason::GM, EValueType::Diamond, 1));
  // A cost of 0 is covered even without an entry, but item id 0 is refused even then.
  EXPECT_TRUE(ItemsSystem::hasEnoughItem(EValueType::Diamond, 0));
  EXPECT_FALSE(ItemsSystem::hasEnoughItem(0, 0));

  addItem(EValueType::Chip, 1);
  const int chip = ItemsSystem::GetItem(EValueType::Chip)->eid;
  EXPECT_TRUE(ItemsSystem::costItemById(EReason::GM, chip, 5));
  EXPECT_FALSE(ItemsSystem::getItemByEid(chip));
}

TEST_F(InventoryTest, SaturatesGoldAtIntMax) {
  addItem(EValueType::Gold, 2000000000);
  // The sum of 4000000000 does not fit into an int, so the count stops at the largest int instead
  // of wrapping to a negative number.
  addItem(EValueType::Gold, 2000000000);
  EXPECT_EQ(ItemsSystem::GetItemCount(EValueType::Gold), 2147483647);
  setTable("Items/ItemsLevelFactor", "id goldFactor bookFactor\n1 3 3\n");
  EXPECT_EQ(ItemsSystem::transToLevelGold(2000000000), 2147483647);
}

TEST_F(InventoryTest, ExperienceGrantsEveryLevelReward) {
  setTable("Items/RoleLevel", "level costId1 costCount1 rewardId1 rewardCount1\n"
                              "1 1 0\n2 1 10 4 1\n3 1 20 4 10\n4 1 30 4 100\n5 1 0 4 1000\n");
  addItem(EValueType::Exp, 9);
  EXPECT_EQ(LevelSystem::currLevel(), 1);
  // 9 + 22 = 31 pays 10 for level 2 and 20 for level 3, which leaves 1 and grants 1 + 10 diamonds.
  addItem(EValueType::Exp, 22);
  EXPECT_EQ(LevelSystem::currLevel(), 3);
  EXPECT_EQ(ItemsSystem::GetItemCount(EValueType::Diamond), 11);
  // 1 + 29 = 30 pays for level 4, and level 5 costs nothing, so one grant climbs two levels and
  // pays both rewards: 11 + 100 + 1000 = 1111.
  addItem(EValueType::Exp, 29);
  EXPECT_EQ(LevelSystem::currLevel(), 5); // the level below the highest one is skipped
  EXPECT_EQ(ItemsSystem::GetItemCount(EValueType::Diamond), 1111);

  // Watching an ad doubles the reward that a level has paid.
  const std::vector<ItemStruct> rewards = LevelSystem::rpcGetRewards(3, true);
  ASSERT_EQ(rewards.size(), 1u);
  // The list shows the doubled 20, but the balance rises by 10 only, because reaching the level
  // already paid the first 10.
  EXPECT_EQ(rewards[0].ct, 20);
  EXPECT_EQ(ItemsSystem::GetItemCount(EValueType::Diamond), 1121);
}

TEST_F(InventoryTest, ConvertsAdapterBooksToNeededTier) {
  // The hero's level decides the tier: at 45 the conversion also yields item 13, while a new
  // player gets only item 11.
  ItemsSystem::GetItem(601)->lv = 45;
  std::vector<ItemStruct> items{ItemsSystem::newStruct(10, 5), ItemsSystem::newStruct(2, 1),
                                ItemsSystem::newStruct(10, 2)};
  ItemsSystem::transBook(items);
  ASSERT_EQ(items.size(), 3u);
  EXPECT_EQ(std::pair(items[1].itemId, items[1].ct), std::pair(11, 1));
  EXPECT_EQ(std::pair(items[2].itemId, items[2].ct), std::pair(13, 2));
}

TEST_F(InventoryTest, OwnedHeroesRaiseHeroAttack) {
  const float alone = HeroSystem::GetHeroAtk(601).value;
  addItem(602, 1);
  EXPECT_GT(HeroSystem::GetHeroAtk(601).unlock, 0);
  EXPECT_GT(HeroSystem::GetHeroAtk(601).value, alone);
  EXPECT_EQ(HeroSystem::GetLevel(699), 1);
  EXPECT_EQ(HeroSystem::GetMaxHp(601), 4);
}

} // namespace
