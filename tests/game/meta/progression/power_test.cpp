/*
 * Tests how stamina grows with time up to a maximum, and how it is bought with diamonds or earned
 * with an ad within daily limits. RefreshPower turns the time since lastTm into points, so the
 * tests set lastTm or move the clock before they call it.
 */
#include "game/meta/progression/items_system.h"
#include "game/meta/progression/power_system.h"
#include "tests/game/meta/lobby.h"

namespace {

using PowerTest = LobbyTest;

TEST_F(PowerTest, RegeneratesStaminaOverTime) {
  setTable("Stages/Power", "id max interval\n1 5 300\n");
  PlayerData& data = loginNewPlayer();
  // Makes sure that the entry exists, because the loop writes to it directly.
  ItemsSystem::AddItem(EReason::GM, EValueType::Power, 1);
  const struct {
    const char* name;
    int64_t secondsPassed;
    int before, after;
    // Time that does not fill an interval is kept: 1000 seconds are 3 points of 300 and a rest of
    // 100. The rest stays the same at the maximum, as 1000000 = 3333 * 300 + 100. A start time in
    // the future is replaced by the current time.
    int64_t secondsCounted; // seconds that already count towards the next point
  } cases[] = {
      {"not yet", 299, 1, 1, 299},
      {"three points", 1000, 1, 4, 100},
      {"capped at the maximum", 1000000, 1, 5, 100},
      {"bought stamina above the maximum stays", 1000, 9, 9, 100},
      {"the clock was ahead, and is right again", -100000000, 1, 1, 0},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    ItemsSystem::GetItem(EValueType::Power)->ct = c.before;
    data.power->lastTm = now - c.secondsPassed;
    PowerSystem::RefreshPower();
    EXPECT_EQ(ItemsSystem::GetItemCount(EValueType::Power), c.after);
    EXPECT_EQ(now - data.power->lastTm, c.secondsCounted);
  }
}

TEST_F(PowerTest, LimitsDailyPurchases) {
  setTable("Stages/Power", "id max interval buyCost buyCount buyAdd adMax\n1 5 300 20,40,60 5 30 1\n");
  loginNewPlayer();
  PowerSystem::RefreshPower();
  const auto amountOf = [](EValueType item) { return ItemsSystem::GetItemCount(item); };
  EXPECT_EQ(PowerSystem::RpcBuyPower().Ret, -3);
  ItemsSystem::AddItem(EReason::GM, EValueType::Diamond, 1000);
  // The price list has three entries for five purchases, so the last price is repeated.
  for (const int price : {20, 40, 60, 60, 60}) {
    const int diamonds = amountOf(EValueType::Diamond);
    EXPECT_EQ(PowerSystem::RpcBuyPower().Ret, 1);
    EXPECT_EQ(diamonds - amountOf(EValueType::Diamond), price);
  }
  // 760 diamonds are left, so it is the daily limit that refuses this purchase, with -2 instead of
  // the -3 for too few diamonds.
  EXPECT_EQ(PowerSystem::RpcBuyPower().Ret, -2);
  TimeUtils::HAS_SERVER_SYNC = false; // as after a long ad: the time must be synchronised with the server again
  EXPECT_FALSE(PowerSystem::CheckCanAdPower());
  EXPECT_EQ(PowerSystem::RpcAdGetPower().Ret, 1);
  TimeUtils::HAS_SERVER_SYNC = true;
  EXPECT_EQ(PowerSystem::RpcAdGetPower().Ret, -1);
  EXPECT_EQ(amountOf(EValueType::Power), 5 + 6 * 30) << "bought stamina may exceed the maximum";
  // 185 - 180 leaves 5, so a cost of 6 is refused.
  EXPECT_TRUE(PowerSystem::CostPower(180));
  EXPECT_FALSE(PowerSystem::CostPower(6));

  // The next day restores the five purchases and the ad.
  now += 86400;
  PowerSystem::RefreshPower();
  EXPECT_EQ(PowerSystem::GetBuyPowerLeftCount(), 5);
  EXPECT_TRUE(PowerSystem::CheckCanAdPower());
  EXPECT_GT(PowerSystem::GetNextTime(), now);
  TimeUtils::HAS_SERVER_SYNC = false;
  EXPECT_EQ(PowerSystem::GetNextTime(), -1);
  EXPECT_FALSE(PowerSystem::CheckCanAdPower());
}

} // namespace
