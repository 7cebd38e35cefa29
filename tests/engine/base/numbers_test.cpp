/*
 * Checks the edge cases of number conversion and of the random generator, whose state the tests
 * set directly to reach the ends of its ranges.
 */
#include "engine/base/maths.h"
#include "engine/base/random.h"

#include <gtest/gtest.h>

#include <limits>

using namespace engine;

namespace {

TEST(Maths, ToIntIsDefinedForEveryFloat) {
  // Stands for everything that does not fit, so the one valid number with this value cannot be
  // told apart from a failure.
  constexpr int32_t none = std::numeric_limits<int32_t>::min();
  const struct {
    double from;
    int32_t to;
  } cases[] = {{2.9, 2},
               {-2.9, -2},
               {2147483647.0, 2147483647},
               {2147483648.0, none},
               {-2147483648.0, none},
               {-1e30, none},
               {std::numeric_limits<double>::quiet_NaN(), none},
               {std::numeric_limits<double>::infinity(), none}};
  for (const auto& c : cases) EXPECT_EQ(toInt(c.from), c.to) << c.from;
  EXPECT_EQ(toInt(std::numeric_limits<float>::quiet_NaN()), none);
}

TEST(RandomGenerator, ReturnsStateBeforeAdvancing) {
  Random random{12345};
  EXPECT_EQ(random.raw(), 12345u);
  const uint32_t next = random.state;
  EXPECT_EQ(random.raw(), next);
  Random high{0xFFFFFFFFu};
  EXPECT_EQ(high.index(10), 9u);
  // The largest state must stay below 1, although rounding it to float would give 2 to the power
  // of 32.
  high.state = 0xFFFFFFFFu;
  EXPECT_LT(high.unit(), 1.0f);
  high.state = 0;
  EXPECT_EQ(high.range(-5, 5), -5);
}

TEST(RandomGenerator, EverySeedGivesNonzeroState) {
  for (uint32_t seed : {0u, 1u, 0xFFFFFFFFu, 0xFFFFFFC2u}) EXPECT_NE(Random::seeded(seed).state, 0u) << seed;
}

} // namespace
