/*
 * Tests how kills add up over several missions until a monster's card reward can be claimed, once,
 * and when the red dot announces it.
 */
#include "game/meta/data/module.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/progression/monster_library_system.h"
#include "tests/game/meta/lobby.h"

namespace {

using MonsterLibraryTest = LobbyTest;

TEST_F(MonsterLibraryTest, PaysEachCardRewardOnce) {
  setTable("Monster", "id libType\n101 1\n102 1\n103 2\n104 0\n");
  setTable("Other/MonsterCardReward", "id needCount diamond\n1 50 10\n2 5 20\n");
  loginNewPlayer();
  // 30 of 50 and 4 of 5 kills are both too few, so the first claim is refused.
  MonsterLibrarySystem::OnMissionEnd({{101, 30}, {103, 4}, {104, 999}, {777, 9}}); // 777 is not in the table
  MonsterLibrarySystem::OnMissionEnd({});
  EXPECT_EQ(MonsterLibrarySystem::RpcGetAllMonsterCardReward().Ret, -1);
  // Now 30 + 25 = 55 and 4 + 1 = 5 reach their goals, while 102 has only 1 of 50. Two cards are
  // therefore active.
  MonsterLibrarySystem::OnMissionEnd({{101, 25}, {103, 1}, {102, 1}});
  EXPECT_EQ(MonsterLibrarySystem::GetMonsterKillCount(101), 55);
  EXPECT_EQ(MonsterLibrarySystem::GetMonsterActiveCount(), 2);
  EXPECT_FALSE(MonsterLibrarySystem::CheckMonsterCardUnlock(777));

  EXPECT_FALSE(MonsterLibrarySystem::NeedRedTips()) << "the module is locked";
  ItemsSystem::AddItem(EReason::GM, EModule::MonsterLibrary, 1);
  EXPECT_TRUE(MonsterLibrarySystem::NeedRedTips());
  // One claimable card in the list is enough: here it is 103.
  EXPECT_TRUE(MonsterLibrarySystem::CheckMonsterCardRedDot({102, 103}));
  EXPECT_FALSE(MonsterLibrarySystem::CheckMonsterCardRedDot({102, 104, 777}));

  const RpcResult paid = MonsterLibrarySystem::RpcGetAllMonsterCardReward();
  ASSERT_EQ(paid.Rewards.size(), 1u);
  // Both rewards arrive as one entry: 10 + 20.
  EXPECT_EQ(paid.Rewards[0].ct, 30);
  EXPECT_EQ(MonsterLibrarySystem::RpcGetAllMonsterCardReward().Ret, -1);
  EXPECT_FALSE(MonsterLibrarySystem::NeedRedTips());
}

} // namespace
