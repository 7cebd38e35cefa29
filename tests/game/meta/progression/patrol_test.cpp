/*
 * Tests the rewards that a patrol collects while the player is away, and the quick patrols that
 * are bought or earned with an ad. The amounts depend on the time since the last claim, so the
 * tests move the clock by hand.
 */
#include "game/meta/data/module.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/progression/patrol_system.h"
#include "game/meta/progression/stage_system.h"
#include "tests/game/meta/progression/stub_fight.h"

namespace {

struct PatrolTest : StubFightTest {
  PatrolTest() {
    setTable("Stages/MissionReward", "id pickGold reward1 count1 reward2 count2\n201 120 1 3 11 4\n");
    setTable("Other/Patrol", "id goldFac bookFac expFac limitTime maxTime quickFactor adQuickCount diamondQuick\n"
                             "1 20 2 10 600 28800 0.5 1 20,50\n");
    setTable("Items/RoleLevel", "level costId1 costCount1\n1 1 0\n"); // no rewards for reaching a level
  }
};

TEST_F(PatrolTest, AccumulatesRewardsWhileAway) {
  give(EModule::Patrol);
  EXPECT_FALSE(PatrolSystem::NeedRedTips() && PatrolSystem::CheckFullTimeRed());
  PatrolSystem::GetPatrolData();
  EXPECT_FLOAT_EQ(PatrolSystem::GetCurFactor(), 0.75f); // a new patrol starts as if 6 of at most 8 hours had passed
  // The reward is the mission's amount times the patrol factor times the share of 8 hours. At 0.75
  // this gives 120 * 20 * 0.75 = 1800 gold, and 3 * 10 * 0.75 = 22.5 is rounded down to 22. After
  // 20 hours the share stops at 1.
  const struct {
    int hours;
    const char* rewards;
  } cases[] = {{0, "2x1800 1x22 11x6 "}, {4, "2x1200 1x15 11x4 "}, {20, "2x2400 1x30 11x8 "}};
  for (const auto& c : cases) {
    now += c.hours * 3600;
    EXPECT_EQ(itemsText(PatrolSystem::RpcGetReward().Rewards), c.rewards);
    // 300 seconds are less than the limitTime of 600. The clock is then set back, so that the next
    // row counts from the claim.
    now += 300;
    EXPECT_EQ(PatrolSystem::RpcGetReward().Ret, -1);
    now -= 300;
  }
  now += 599;
  EXPECT_FALSE(PatrolSystem::CheckCanGetReward());
  ++now;
  EXPECT_TRUE(PatrolSystem::CheckCanGetReward());
}

TEST_F(PatrolTest, RecoversFromClockSetAhead) {
  give(EModule::Patrol);
  TimeUtils::HAS_SERVER_SYNC = false;
  now += 400 * 86400;
  PatrolSystem::TryPatrolRefresh();
  EXPECT_EQ(PatrolSystem::GetData().lastTm, 0); // the start time of a patrol is not stored while the time is unknown
  // Plants a start time that lies 400 days ahead once the clock is right again. Such a patrol
  // restarts from now, without the 6 hours of a new one, so 4 hours make 0.5.
  PatrolSystem::GetData().lastTm = now;
  now -= 400 * 86400;
  TimeUtils::HAS_SERVER_SYNC = true;
  PatrolSystem::GetPatrolData();
  now += 4 * 3600;
  EXPECT_FLOAT_EQ(PatrolSystem::GetCurFactor(), 0.5f);
}

TEST_F(PatrolTest, RaisesQuickPatrolPrice) {
  give(EModule::Patrol);
  PatrolSystem::TryPatrolRefresh();
  EXPECT_EQ(PatrolSystem::RpcBuyQuick().Ret, -2);
  give(EValueType::Diamond, 100);
  EXPECT_EQ(itemsText(PatrolSystem::RpcBuyQuick().Rewards), "2x1200 1x15 11x4 ");
  EXPECT_EQ(PatrolSystem::RpcBuyQuick().Ret, 1);
  // The prices rise from 20 to 50: 100 - 70 = 30.
  EXPECT_EQ(ItemsSystem::GetItemCount(EValueType::Diamond), 30);
  EXPECT_EQ(PatrolSystem::RpcBuyQuick().Ret, -1);
  EXPECT_EQ(PatrolSystem::GetQuickCost(), 100);
  // The patrol for an ad has its own daily count, so it still works after the purchases are
  // refused.
  EXPECT_EQ(PatrolSystem::RpcAdQuick().Ret, 1);
  EXPECT_EQ(PatrolSystem::RpcAdQuick().Ret, -1);
}

} // namespace
