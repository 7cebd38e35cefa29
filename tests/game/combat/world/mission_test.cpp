// Tests of the end of a mission, of collision queries and of movement.
#include "game/combat/hero/drops.h"
#include "game/combat/world/creature_helper.h"
#include "game/combat/world/physics_helper.h"
#include "game/shell/data_transfer.h"
#include "tests/game/combat/arena.h"

#include <gtest/gtest.h>

using namespace Combat;

namespace {

// Without a challenge, victory needs a killed boss, no living elite and 5 seconds beyond the total
// of 600. The time factor counts: 303 * 2 is 606, which is enough. Slime ends at 600 even with a
// living boss and a factor of 0. Daily looks at the bosses alone: 3 are enough after 1 second, 2
// aren't after 900.
TEST(Mission, EndsByRuleOfChallengeType) {
  const struct {
    EChallengeType type;
    float time;
    int killedBosses;
    ECreatureType aliveType;
    float timeFactor;
    bool won;
  } cases[] = {
      {EChallengeType::None, 605, 1, ECreatureType::Small, 1, true},
      {EChallengeType::None, 604, 1, ECreatureType::Small, 1, false},
      {EChallengeType::None, 605, 0, ECreatureType::Small, 1, false},
      {EChallengeType::None, 605, 1, ECreatureType::Elite, 1, false},
      {EChallengeType::None, 303, 1, ECreatureType::Small, 2, true},
      {EChallengeType::Slime, 600, 0, ECreatureType::Boss, 0, true},
      {EChallengeType::Daily, 1, 3, ECreatureType::Boss, 1, true},
      {EChallengeType::Daily, 900, 2, ECreatureType::Small, 1, false},
  };
  for (const auto& c : cases) {
    // A new arena for each case, because a mission that has ended would stay ended for the next
    // one.
    Arena arena;
    arena.addHero();
    arena.addMonster({5, 0, 0}, 100, c.aliveType);
    GlobalData& mission = *arena.world.singleton<GlobalData>();
    mission.Type = c.type;
    mission.KillBoss = c.killedBosses;
    *arena.world.singleton<GlobalTime>() = {.Time = c.time, .TotalTime = 600, .TimeFactor = c.timeFactor};
    arena.runFrames();
    // Step 1 is the first step of the ending, and 0 means that the mission goes on. The pointer
    // difference prints the index of the failed case.
    EXPECT_EQ(mission.MissionEndStep, int(c.won)) << &c - cases;
  }
}

TEST(Mission, CollectsGoldBeforeReportingVictory) {
  Arena arena;
  arena.config().DropItemConfig.add(
      {.Id = 1001, .ResourceId = Arena::kResource, .Scale = 1, .Speed = 5, .Action = EDropItemAction::AddGold});
  arena.config().DropItemConfig.add(
      {.Id = 1006, .ResourceId = Arena::kResource, .Scale = 1, .Speed = 5, .Action = EDropItemAction::AddExp});
  const Entity hero = arena.addHero();
  // Both items lie 50 units from the hero, so that they don't get picked up by just lying near it.
  // They differ in their action, which decides whether they fly at the end.
  for (const int id : {1001, 1006})
    arena.world.append(GlobalEntity(arena.world),
                       DropItemCreateBuffer{.DropItemId = id, .Pos = {50, 0, 0}, .Count = 1});
  // A slime challenge at 600 seconds ends right away without a boss, so the steps of the ending
  // start with the first frame.
  arena.world.singleton<GlobalData>()->Type = EChallengeType::Slime;
  arena.world.singleton<GlobalTime>()->Time = 600;
  const auto flyingItems = [&] {
    std::vector<int> ids;
    arena.world.each<DropItemFlyTag, DropItemProperties>(
        [&](DropItemFlyTag&, DropItemProperties& item) { ids.push_back(item.Id); });
    return ids;
  };
  // The waits add up. After 1.9 seconds nothing flies, and after 2.2 seconds the gold does, so the
  // collection starts in between. The experience item stays where it is.
  arena.runSeconds(1.9f);
  EXPECT_TRUE(flyingItems().empty());
  arena.runSeconds(0.3f);
  EXPECT_EQ(flyingItems(), std::vector<int>{1001});
  const auto victories = [&] {
    int count = 0;
    for (const UIUpdateBuffer& notice : *arena.world.get<List<UIUpdateBuffer>>(hero))
      count += notice.Type == EEventCommand::MissionWin;
    return count;
  };
  // After 4.9 seconds in total, the victory must not be reported yet. By 7.9 seconds it has to be
  // there exactly once, although the ending has gone on running.
  arena.runSeconds(2.7f);
  EXPECT_EQ(victories(), 0);
  arena.runSeconds(3);
  EXPECT_EQ(victories(), 1);
}

TEST(Mission, SmallMonstersDieWhenBossAppears) {
  Arena arena;
  arena.addHero();
  const Entity small = arena.addMonster({5, 0, 0}), elite = arena.addMonster({7, 0, 0}, 100, ECreatureType::Elite);
  // The boss is created last, so the small and the elite monster are already there when it
  // appears. Only the small one may die.
  const Entity boss = arena.addMonster({9, 0, 0}, 100, ECreatureType::Boss);
  arena.runFrames(2);
  EXPECT_TRUE(arena.creature(small).InDead);
  EXPECT_FALSE(arena.creature(elite).InDead);
  EXPECT_FALSE(arena.creature(boss).InDead);
}

// ---- collision queries and movement

TEST(PhysicsHelper, FindsCreaturesByTeamAndState) {
  Arena arena;
  const Entity hero = arena.addHero();
  const Entity near = arena.addMonster({1, 0, 0}), far = arena.addMonster({0, 3, 0}),
               dead = arena.addMonster({-2, 0, 0});
  arena.runFrames();
  // The states are set after the frame, so that no system reacts to them before the queries run.
  arena.creature(dead).InDead = true;
  arena.creature(near).InDash = true;
  using namespace PhysicsHelper;
  // The monster at distance 1 is closer than the dead one at distance 2, but it is dashing and
  // therefore passed over.
  EXPECT_EQ(GetNearestEnemy(arena.world, hero, {}, 10), dead); // the nearest enemy may be a dead one
  EXPECT_EQ(GetNearestEnemy(arena.world, far, {0, 3, 0}, 10), hero);
  // The hero stands in the centre of this range and isn't its own enemy, so the result is the null
  // entity.
  EXPECT_EQ(GetNearestEnemy(arena.world, hero, {}, 0.3f), Entity{});
  // Unlike the search for the nearest enemy, this query counts the dashing monster. The dead one
  // is left out unless the fifth argument is true, which raises the count to 3.
  EXPECT_EQ(OverlapEnemies(arena.world, hero, {}, 5).size(), 2u);
  EXPECT_EQ(OverlapEnemies(arena.world, hero, {}, 5, true).size(), 3u);
  // The half width is 2.5 here, and both living monsters fit. In the next query, a circle of 4
  // would hold them both, at distances of 2.6 and 3.4. The ellipse counts sideways distance
  // double, which makes them 5.2 and about 4.4, and only one remains.
  EXPECT_EQ(OverlapEnemies(arena.world, hero, {}, 5, false, false, true).size(), 2u);
  // The last argument makes the range an ellipse that is half as wide as high.
  EXPECT_EQ(OverlapEnemies(arena.world, hero, {-1.6f, 0, 0}, 4, false, false, true).size(), 1u);
  // Finds the monster's own side, itself included: the two living monsters, but neither the dead
  // one nor the hero.
  EXPECT_EQ(OverlapTeams(arena.world, near, {}, 5).size(), 2u);
}

TEST(PhysicsHelper, MovesAlongWalls) {
  Arena arena;
  // The hero stands far away, so that it can't get in the way of the moves.
  arena.addHero({-50, 0, 0});
  Prototype wall;
  wall.put(LocalTransform{{5, 0, 0}, 2});
  wall.put(Body{.halfSize = vec2(0.5f, 5), .layer = PhysicsLayers::Obstacle});
  arena.world.create(wall);
  arena.runFrames();
  const auto move = [&](vec3 from, vec3 direction) { return PhysicsHelper::Move(arena.world, from, direction, 1); };
  EXPECT_EQ(move({2, 0, 0}, {1, 0, 0}), vec3(3, 0, 0));
  // A step straight into the wall is dropped completely and isn't shortened to end at the wall.
  EXPECT_EQ(move({3.5f, 0, 0}, {1, 0, 0}), vec3(3.5f, 0, 0));
  // Going diagonally, the part towards the wall is lost, and the full distance of 1 is covered
  // along it, not just the 0.7 that the direction has upwards.
  const vec3 slideEnd = move({3.8f, 0, 0}, normalizeOrZero(vec3(1, 1, 0)));
  EXPECT_NEAR(slideEnd.x, 3.8f, 1e-5f);
  EXPECT_NEAR(slideEnd.y, 1, 1e-5f);
}

TEST(CreatureMovement, AppliesSpeedAndDistanceBuffs) {
  Arena arena;
  const Entity hero = arena.addHero(), monster = arena.addMonster({5, 0, 0});
  EXPECT_EQ(CreatureHelper::CalcCharacterMoveSpeed(arena.world, hero), 4);
  // Weakness divides the speed: 4 / 1.25 is 3.2. Multiplying by 0.75 would give 3.
  arena.world.get<PlayerProperties>(hero)->Weak = 0.25f;
  EXPECT_FLOAT_EQ(CreatureHelper::CalcCharacterMoveSpeed(arena.world, hero), 3.2f);
  arena.addModifier(hero, {.BuffType = ::BuffType::MissionBuff_MonsterSpeed, .AddFactor = 1});
  // NeedBool makes this modifier depend on a condition, which here is a shield. Without one, only
  // the hero's mission buff counts: 2 * (1 + 1) is 4. With the shield, the monster's own bonus
  // multiplies that: 4 * 1.5 is 6.
  arena.addModifier(monster, {.BuffType = ::BuffType::MoveSpeed, .AddFactor = 0.5f, .NeedBool = true});
  EXPECT_EQ(CreatureHelper::CalcMonsterMoveSpeed(arena.world, monster, 2), 4);
  arena.creature(monster).Shield.Value = 1;
  EXPECT_EQ(CreatureHelper::CalcMonsterMoveSpeed(arena.world, monster, 2), 6);

  CreatureHelper::CountMoveDist(arena.world, hero, 2.5f);
  // The whole metres are used up, and the rest of 0.5 waits for the next call.
  EXPECT_EQ(arena.creature(hero).MoveDistTemp, 0.5f);
  CreatureHelper::CountMoveDist(arena.world, hero, 1e30f); // a teleport doesn't count as walking
  // A float of 1e30 doesn't change when 1 is subtracted, so the metres can't be counted off one by
  // one here. The rest still has to end below 1.
  EXPECT_LT(arena.creature(hero).MoveDistTemp, 1);
  arena.creature(hero).MoveDistTemp = 0.5f;
  arena.addModifier(hero, {.BuffType = ::BuffType::OnMove1MFrequency, .AddFactor = 3});
  CreatureHelper::CountMoveDist(arena.world, hero, 0.125f);
  // A factor of 3 makes the step four times as frequent, every 0.25 metres. 0.5 + 0.125 is 0.625,
  // which holds two steps and leaves 0.125.
  EXPECT_EQ(arena.creature(hero).MoveDistTemp, 0.125f);
}

} // namespace
