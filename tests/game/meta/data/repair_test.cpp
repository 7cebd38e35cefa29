/*
 * Puts a player record in place, lets PlayerSystem::LoginFixData repair it and checks what is
 * left: for a new player, for numbers at the ends of their ranges, for an old record with parts
 * missing, and without an items table. The record comes from loginNewPlayer, which runs the repair
 * itself, or from JSON parsed into Player::m_data, after which the test calls it. ItemsSystem and
 * Player::data() then read that same record.
 */
#include "game/meta/data/hero_tables.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/progression/stage_system.h"
#include "tests/game/meta/lobby.h"

#include <limits>
#include <set>

using namespace engine;

namespace {

using SaveRepairTest = LobbyTest;

// Returns -1 if the list has no task 1, so a missing task can't pass for one without progress.
int loginTaskProgress() {
  for (const auto& task : Player::data()->newbee->list)
    if (task->id == 1) return static_cast<int>(task->p);
  return -1;
}

TEST_F(SaveRepairTest, GivesNewPlayerStartingItems) {
  setTable("Task/NewbeeTaskList", "id condition sum\n1 Login 7\n");
  const PlayerData& data = loginNewPlayer();
  for (const ItemsInitDeploy& row : ItemsInitDeploy::GetTable()) EXPECT_EQ(ItemsSystem::GetItemCount(row.id), 1);
  ASSERT_EQ(data.stages.size(), 3u);
  for (int i = 0; i < 3; ++i) {
    EXPECT_EQ(data.stages[i]->diff, i + 1);
    EXPECT_EQ(data.stages[i]->hero, 601);
    EXPECT_EQ(data.stages[i]->gun, 501);
    EXPECT_EQ(data.stages[i]->sel, 201);
  }
  EXPECT_EQ(ItemsSystem::GetItem(601)->lv, 1);
  EXPECT_EQ(ItemsSystem::GetItem(601)->ra, 1);
  EXPECT_EQ(data.player->lastLoginTm, now);
  EXPECT_EQ(loginTaskProgress(), 1);
  PlayerSystem::LoginFixData();
  EXPECT_EQ(loginTaskProgress(), 1);
  // 86400 seconds are one day, which makes the next login count. The clock is static and stays a
  // day ahead for later tests in the process, so times have to be compared with now and not with a
  // fixed number.
  now += 86400;
  PlayerSystem::LoginFixData();
  EXPECT_EQ(loginTaskProgress(), 2);

  std::set<int> ids;
  for (const auto& item : data.items) EXPECT_TRUE(ids.insert(item->eid).second);
}

TEST_F(SaveRepairTest, ClampsOutOfRangeNumbers) {
  constexpr int64_t kMaxTime = std::numeric_limits<int64_t>::max();
  // Both the eid of item 601 and itemIdSeq are the largest 32-bit number, so there is no higher id
  // to hand out.
  Player::m_data = Player::ParseJson(
      formatText(R"({"player":{"lastLoginTm":{0},"fights":2147483647},"items":[{"eid":2147483647,"itemId":601,"ct":1,)"
                 R"("lv":2147483647,"ra":2147483647},{"eid":7,"itemId":501,"ct":1,"lv":99999}],"itemIdSeq":2147483647,)"
                 R"("power":{"lastTm":{0},"todayCt":-2147483648},"patrol":{"lastTm":-{0}},"playTime":{0},)"
                 R"("endless":{"curr":2147483647,"mid":{"Difficult":2147483647,"ChrList":[{"Weak":1e38}]}},)"
                 R"("stages":[{"diff":1,"list":[{"itemId":201,"bestTm":1e38}]}]})",
                 kMaxTime));
  PlayerSystem::LoginFixData();
  const PlayerData& data = *Player::data();
  EXPECT_EQ(ItemsSystem::GetItem(601)->lv, HeroLevelUpDeploy::GetTable().Count());
  EXPECT_EQ(ItemsSystem::GetItem(601)->ra, HeroStarUpDeploy::GetMaxStar());
  EXPECT_EQ(ItemsSystem::GetItem(501)->lv, GunLevelUpDeploy::GetMaxLevel());
  // The lookups by item and by eid must reach the same object, even if the repair has given the
  // item another eid.
  EXPECT_EQ(ItemsSystem::GetItem(601), ItemsSystem::getItemByEid(ItemsSystem::GetItem(601)->eid));
  std::set<int> ids;
  for (const auto& item : data.items) EXPECT_TRUE(item->eid > 0 && ids.insert(item->eid).second) << item->eid;
  EXPECT_EQ(data.player->lastLoginTm, now);
  // Below this limit the time can be multiplied by 1000 without overflow.
  EXPECT_LT(data.playTime, kMaxTime / 1000);
  EXPECT_EQ(data.patrol->lastTm, 0);
  EXPECT_EQ(data.power->todayCt, 0);
  EXPECT_GT(data.endless->curr + 1, 0);
  EXPECT_EQ(data.diff, EDifficult::Normal);
}

TEST_F(SaveRepairTest, UpgradesOldRecord) {
  Player::m_data = Player::ParseJson(R"({"items":[{"eid":90,"itemId":602,"ct":1},{"eid":91,"itemId":7777,"ct":5},)"
                                     R"({"eid":92,"itemId":1,"ct":300}],"endless":{"hero":699,"gun":501},)"
                                     R"("stages":[{"diff":1,"hero":699,"sel":203,"list":[)"
                                     R"({"itemId":201,"pass":true,"bFirst":true},{"itemId":202,"pass":true}]}]})");
  PlayerSystem::LoginFixData();
  const PlayerData& data = *Player::data();
  EXPECT_TRUE(data.player && data.roulette && data.chip && data.newbee);
  EXPECT_FALSE(data.newbee->active);
  EXPECT_FALSE(ItemsSystem::getItemByEid(91)); // the table has no such item
  EXPECT_EQ(ItemsSystem::GetItem(602)->lv, 1);
  // Gun 501 isn't among the saved items, and the record has no itemIdSeq. The added gun has to get
  // an eid above 92, the highest one saved.
  EXPECT_GT(ItemsSystem::GetItem(501)->eid, 92);
  // Hero 699 isn't among the items, so the stage falls back to 602, while the endless mode below
  // gets 0.
  EXPECT_EQ(data.stages[0]->hero, 602);
  EXPECT_EQ(data.stages[0]->sel, 203);
  EXPECT_EQ(data.endless->hero, 0);
  EXPECT_EQ(data.endless->gun, 501);
  // The player gets the next missions (202, 203), the reward for the first victory in 201 but not in 202, and the
  // features that his level unlocks.
  for (const auto& [item, owned] :
       {std::pair{202, true}, {203, true}, {102, true}, {118, true}, {502, false}, {713, false}, {104, true}})
    EXPECT_EQ(ItemsSystem::hasEnoughItem(item, 1), owned) << item;
}

TEST_F(SaveRepairTest, LeavesRecordUntouchedWithoutItemsTable) {
  loginNewPlayer();
  const std::size_t before = Player::data()->items.size();
  // With no rows each item would look as unknown as 7777 above, so the repair must throw before it
  // removes anything.
  setTable("Items/Items", "");
  EXPECT_THROW(PlayerSystem::LoginFixData(), std::runtime_error);
  EXPECT_EQ(Player::data()->items.size(), before);
}

} // namespace
