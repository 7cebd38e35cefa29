/*
 * Checks how modifiers in a creature's lists are filtered, summed and turned into factors. The
 * entities are built directly from prototypes in a bare World, and no systems run, so a lookup
 * sees exactly the rows that a test has put there. Most tests read BuffData rows through
 * GetBuffResult; the last one reads BuffAppendData rows, which yield ids instead of sums.
 */
#include "game/combat/actors/buff_helper.h"

#include <gtest/gtest.h>

using namespace Combat;

namespace {

// The BuffRowIndex starts in its default state and is not built from the rows, so a lookup can't
// assume that it already fits the list.
Entity creatureWith(World& world, std::initializer_list<BuffData> rows) {
  Prototype model;
  model.put(List<BuffData>(rows));
  model.put(BuffRowIndex{});
  return world.create(model);
}

TEST(BuffHelper, CalcFactorNeverReachesZero) {
  EXPECT_FLOAT_EQ(BuffHelper::CalcFactor(100, 0.5f), 150);
  // Multiplying by 1 + factor would give 0 here. The expected 50 is 100 / (1 + 1), so a negative
  // factor divides instead.
  EXPECT_FLOAT_EQ(BuffHelper::CalcFactor(100, -1), 50);
  EXPECT_FLOAT_EQ(BuffHelper::CalcFactor(100, 0), 100);
}

TEST(BuffHelper, CountsOnlyRowsThatMatchFilter) {
  const auto type = ::BuffType::Crit;
  // Each pair of cases shows one condition met and missed. Both limits include their bound:
  // NeedLessLimit 3 accepts 3 but not 4, and NeedMaxLimit 10 accepts 10 but not 9.
  const struct {
    BuffData row;
    BuffFilter filter;
    bool matches;
  } cases[] = {
      {{.BuffType = type}, {}, true},
      {{.BuffType = ::BuffType::Dodge}, {}, false},
      {{.BuffType = type, .NeedBool = true}, {}, false},
      {{.BuffType = type, .NeedBool = true}, {.hasBool = true}, true},
      {{.BuffType = type, .CheckInt1 = 7}, {.checkInt = 7}, true},
      {{.BuffType = type, .CheckInt1 = 7}, {.checkInt = 8}, false},
      {{.BuffType = type, .CheckInt2 = 7}, {.checkInt = 7}, false},
      {{.BuffType = type}, {.isSummon = true}, false},
      {{.BuffType = type, .ContainSummons = true}, {.isSummon = true}, true},
      {{.BuffType = type, .NeedLessLimit = 3}, {.lessLimitCheck = 3}, true},
      {{.BuffType = type, .NeedLessLimit = 3}, {.lessLimitCheck = 4}, false},
      {{.BuffType = type, .NeedMaxLimit = 10}, {.maxLimitCheck = 10}, true},
      {{.BuffType = type, .NeedMaxLimit = 10}, {.maxLimitCheck = 9}, false},
  };
  World world;
  // Every case gets a creature of its own, so that no row of an earlier case can match. The
  // pointer difference in the message is the index of the case.
  for (const auto& c : cases)
    EXPECT_EQ(BuffHelper::GetBuffResult(world, creatureWith(world, {c.row}), type, c.filter).HasMatch, c.matches)
        << "case " << &c - cases;
}

// Long lists of modifiers are read through BuffRowIndex, which has to be updated after every change.
TEST(BuffHelper, SumsRowsOfLongChangingList) {
  World world;
  const Entity hero = creatureWith(world, {});
  for (int i = 0; i < 20; ++i) world.append(hero, BuffData{.BuffType = ::BuffType::MoveSpeed, .AddFactor = 0.5f});
  // Besides finding nothing, this lookup reads the list before it grows, so an index that isn't
  // updated afterwards would miss the rows appended next.
  EXPECT_FALSE(BuffHelper::GetBuffResult(world, hero, ::BuffType::PoisonDot).HasMatch);

  world.append(hero, BuffData{.BuffType = ::BuffType::PoisonDot, .AddFactor = 1, .AddValue = 2, .FloatParam = 3});
  world.append(hero, BuffData{.BuffType = ::BuffType::PoisonDot, .AddFactor = 1, .AddValue = 2, .FloatParam = 5});
  world.append(hero, BuffData{.BuffType = ::BuffType::PoisonDot, .FloatParam = 9, .CheckInt1 = 1});
  const BuffResult sum = BuffHelper::GetBuffResult(world, hero, ::BuffType::PoisonDot);
  EXPECT_TRUE(sum.HasMatch);
  EXPECT_FLOAT_EQ(sum.AddFactor, 2);
  EXPECT_FLOAT_EQ(sum.AddValue, 4);
  // Param1 isn't a sum, but the FloatParam of the last matching modifier. The modifier with 9 doesn't match because of
  // its CheckInt1.
  EXPECT_FLOAT_EQ(sum.Param1, 5);
  EXPECT_FLOAT_EQ(BuffHelper::GetBuffResult(world, hero, ::BuffType::MoveSpeed).AddFactor, 10);
  // A null entity counts as a creature without modifiers.
  EXPECT_FALSE(BuffHelper::GetBuffResult(world, Entity{}, ::BuffType::MoveSpeed).HasMatch);
}

TEST(BuffHelper, ReturnsIdsOfMatchingAppendRows) {
  World world;
  Prototype model;
  model.put(List<BuffAppendData>{
      {.BuffType = ::BuffType::AppendBuffToBullet, .Append1 = 11, .Append3 = 13, .CheckInt1 = 4, .Param1 = 2},
      {.BuffType = ::BuffType::AppendBuffToBullet, .Append1 = 21, .CheckInt1 = 5},
      {.BuffType = ::BuffType::AppendBuffToBullet, .Append4 = 34},
      {.BuffType = ::BuffType::AppendBuffToBullet, .Append1 = 41, .UseParentAtk = true},
  });
  const Entity hero = world.create(model);
  // For the value 4, row 1 matches and gives 11 and 13, its unset Append2 being skipped. Row 2
  // asks for 5. Row 3 has no CheckInt1, so it matches too and gives 34. Row 4 is left out because
  // of UseParentAtk.
  const auto ids = BuffHelper::GetBuffAppend(world, hero, ::BuffType::AppendBuffToBullet, 4);
  ASSERT_EQ(ids.size(), 3u);
  EXPECT_EQ(ids[0].Id, 11);
  EXPECT_FLOAT_EQ(ids[0].Param1, 2);
  EXPECT_EQ(ids[1].Id, 13);
  EXPECT_EQ(ids[2].Id, 34);
}

} // namespace
