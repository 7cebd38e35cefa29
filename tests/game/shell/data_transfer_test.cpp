/*
 * Compares the experience formula with known results at five levels and pins the numbers of three
 * event commands, so that renumbering them fails a test.
 */
#include "game/shell/data_transfer.h"

#include <gtest/gtest.h>

TEST(DataTransfer, ComputesExperienceForEachLevel) {
  // Up to level 199 the values fit 100 * level^1.3 cut to an integer, e.g. 246.2 becomes 246. At
  // 200 the exponent 1.5 fits, so the last two pairs bracket that change.
  const int expected[][2] = {{1, 100}, {2, 246}, {10, 1995}, {199, 97388}, {200, 282842}};
  for (const auto& [level, exp] : expected) EXPECT_EQ(DataTransfer::GetLevelExp(level), exp) << level;
}

TEST(DataTransfer, CommandNumbersStayFixed) {
  EXPECT_EQ(static_cast<int>(EEventCommand::SettingChange), 18);
  EXPECT_EQ(static_cast<int>(EEventCommand::BattleNotice), 33);
  EXPECT_EQ(static_cast<int>(EEventCommand::SummonsCount), 54);
}
