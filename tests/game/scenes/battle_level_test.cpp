/*
 * Checks how a running total becomes a level and a fraction of the way to the next one, from
 * experience in BattleLevelOf and from kills in SlimeLevelOf.
 */
#include "game/scenes/battle_level.h"
#include "game/shell/data_transfer.h"

#include <gtest/gtest.h>

namespace {

TEST(BattleLevel, RisesWithTheExperienceOfTheBattle) {
  const int first = DataTransfer::GetLevelExp(1), second = DataTransfer::GetLevelExp(2);
  const struct {
    int exp, level;
    float percent;
  } cases[] = {{0, 1, 0}, {first / 2, 1, 0.5f}, {first, 2, 0}, {second - 1, 2, 0.99f}, {second, 3, 0}};
  // Reaching a threshold exactly already gives the next level, with its progress back at 0.
  for (const auto& c : cases) {
    const BattleLevel now = BattleLevelOf(c.exp);
    EXPECT_EQ(now.level, c.level) << c.exp;
    EXPECT_NEAR(now.percent, c.percent, 0.02f) << c.exp;
  }
  // The largest int must still end in a level, without overflow.
  EXPECT_GT(BattleLevelOf(2147483647).level, 10000);
}

TEST(BattleLevel, CountsSlimesInTheHunt) {
  const std::vector<SlimeLevel> rows{{3, 60}, {2, 30}, {1, 10}};
  const struct {
    int kills, level, need;
    float percent;
  } cases[] = {{5, 1, 0, 1}, {15, 1, 30, 0.25f}, {30, 2, 60, 0}, {70, 3, 60, 1}};
  // With 15 kills, level 1 is (15 - 10) / (30 - 10) = 0.25 complete. Below the first row and
  // beyond the last, the progress is full.
  for (const auto& c : cases) {
    const BattleLevel now = SlimeLevelOf(c.kills, rows);
    EXPECT_EQ(now.level, c.level) << c.kills;
    EXPECT_EQ(now.nextLevelNeed, c.need) << c.kills;
    EXPECT_FLOAT_EQ(now.percent, c.percent) << c.kills;
  }
}

} // namespace
