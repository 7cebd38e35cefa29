#include "tests/game/combat/arena.h"

#include <gtest/gtest.h>

using namespace Combat;

namespace {

TEST(Damage, CostsHitPoints) {
  Arena arena;
  const Entity hero = arena.hero();
  const Entity monster = arena.monster({3, 0, 0}, 100);
  arena.hit(monster, 30, hero);
  arena.frames(1);
  EXPECT_EQ(arena.creature(monster).CurHp, 70);
}

} // namespace
