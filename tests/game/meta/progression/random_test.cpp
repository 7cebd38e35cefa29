/*
 * Checks the draw functions of RandomHelper by queueing known values in the static ForcedDraws, so
 * that each result can be worked out by hand, and then checks an unforced weighted draw by its
 * frequency.
 */
#include "game/meta/progression/random_helper.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <memory>

namespace {

struct Row {
  float prob = 0, other = 0;
};

TEST(RandomHelperTest, UsesForcedDraws) {
  RandomHelper::ForcedDraws = {3, 99, 0.25f, 7};
  EXPECT_EQ(RandomHelper::RandomInt(0, 5), 3);
  EXPECT_EQ(RandomHelper::RandomInt(0, 5), 4) << "clamped to the range";
  EXPECT_TRUE(RandomHelper::randomHalf());
  EXPECT_EQ(RandomHelper::RandomInt(7, 7), 7) << "an empty range uses no draw";
  EXPECT_EQ(RandomHelper::randomFloat(0, 8), 7);
  EXPECT_TRUE(RandomHelper::ForcedDraws.empty());
  EXPECT_TRUE(RandomHelper::ShuffleList(std::vector<int>()).empty());
}

TEST(RandomHelperTest, PicksRowsByWeight) {
  const Row rows[] = {{0, 1}, {0, 0}, {5, 1}, {3, 0}};
  const std::vector<const Row*> list{&rows[0], &rows[1], &rows[2], &rows[3]};
  // A row is picked when the running sum of the weights reaches the draw. The sums are 0, 0, 5 and
  // 8, so 5 still picks row 2 and 5.1 picks row 3.
  for (const auto& [drawn, row] : {std::pair{0.0f, 0}, {0.1f, 2}, {5, 2}, {5.1f, 3}, {8, 3}}) {
    RandomHelper::ForcedDraws = {drawn};
    EXPECT_EQ(RandomHelper::randProb(list), &rows[row]) << drawn;
  }
  std::map<const Row*, int> counts;
  for (int i = 0; i < 8000; ++i) ++counts[RandomHelper::randProb(list)];
  EXPECT_NEAR(counts[&rows[2]], 5000, 300);
  // The weights in other are 1, 0, 1, 0, so 1.5 is past row 0 and is reached at row 2.
  RandomHelper::ForcedDraws = {1.5f};
  EXPECT_EQ(RandomHelper::randProb(list, &Row::other), &rows[2]);
  EXPECT_FALSE(RandomHelper::randProb(std::vector<std::shared_ptr<Row>>()));
}

} // namespace
