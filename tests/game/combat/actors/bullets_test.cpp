/*
 * Fires bullets in an arena and checks what they hit, where they fly and when they disappear. A
 * test adds BulletConfig rows, and behaviours or modifiers if needed, then sends a
 * BulletCreateBuffer, which becomes one or more bullet entities in the next frames. The results
 * are read from the monsters' lost hit points and from the components of the bullets. Distances
 * and speeds are chosen so that the time of each hit can be worked out by hand.
 */
#include "tests/game/combat/arena.h"

#include "engine/base/maths.h"
#include "game/combat/actors/bullet_helper.h"

#include <gmock/gmock.h>

using namespace Combat;

namespace {

struct BulletFlight : testing::Test {
  // The hero is created in this arena, so it has to be declared first.
  Arena arena;
  Entity hero = arena.addHero(vec3(0), 0);

  // The attack value of 10 explains the damage expected below: a row with a DamageFactor of 1
  // takes 10 hit points from a monster per hit.
  BulletCreateBuffer shot(int id, vec3 direction = {1, 0, 0}) {
    return {.BulletId = id, .Direction = direction, .ParentCreature = hero, .AtkValue = {10, 0, ETeamId::Player}};
  }
  // Fires a bullet and returns it after its first frame.
  Entity fire(BulletCreateBuffer request) {
    arena.sendRequest(request);
    arena.runFrames();
    // The tests that use the returned entity have a single bullet in flight at that time.
    return arena.world.singletonEntity<BulletProperties>();
  }
  std::vector<vec3> directions() {
    std::vector<vec3> list;
    arena.world.each<BulletRunningData>([&](BulletRunningData& flight) { list.push_back(flight.Direction); });
    return list;
  }
  // Holds for monsters added with 100 hit points, as they are throughout these tests.
  float damageTaken(Entity monster) { return 100 - arena.creature(monster).CurHp; }
};

TEST_F(BulletFlight, BulletHitsOneCreatureAndDisappears) {
  arena.config().BulletConfig.add({.Id = 1, .Scale = 1, .Dist = 8, .Velocity = 8, .DamageFactor = 1});
  const Entity near = arena.addMonster({2, 0, 0}, 100), far = arena.addMonster({4, 0, 0}, 100);
  fire(shot(1));
  arena.runSeconds(1);
  EXPECT_FLOAT_EQ(damageTaken(near), 10);
  // The bullet could fly 8 units and would pass the far monster at 4, so its full hit points show
  // that the first hit used the bullet up.
  EXPECT_FLOAT_EQ(damageTaken(far), 0);
  EXPECT_EQ(arena.count<BulletProperties>(), 0);
}

TEST_F(BulletFlight, BulletsPierceAndBounce) {
  arena.config().BulletConfig.add(
      {.Id = 1, .Scale = 1, .Dist = 8, .Velocity = 8, .PenetratingCount = 1, .DamageFactor = 1});
  arena.config().BulletConfig.add({.Id = 2, .Scale = 1, .Dist = 8, .Velocity = 8, .BounceCount = 1, .DamageFactor = 1});
  const Entity first = arena.addMonster({2, 0, 0}, 100), second = arena.addMonster({4, 0, 0}, 100);
  const Entity behind = arena.addMonster({-2, 0, 0}, 100);
  fire(shot(1));
  arena.runSeconds(1);
  // A PenetratingCount of 1 allows one more creature after the first, so the same bullet reaches
  // both monsters.
  EXPECT_FLOAT_EQ(damageTaken(first), 10);
  EXPECT_FLOAT_EQ(damageTaken(second), 10);
  fire(shot(2));
  arena.runSeconds(2);
  // The second bullet hits the first monster again, turns round and flies back past the start to
  // the monster at -2. That is about 6 units, which is within its range of 8.
  EXPECT_FLOAT_EQ(damageTaken(first), 20);
  EXPECT_FLOAT_EQ(damageTaken(behind), 10);
}

TEST_F(BulletFlight, BounceToEnemySkipsPreviousVictim) {
  // With this modifier a bounce leads to another enemy instead of straight back.
  arena.addModifier(hero, {.BuffType = ::BuffType::ChangeBounceType});
  arena.config().BulletConfig.add({.Id = 1, .Scale = 1, .Dist = 8, .Velocity = 8, .BounceCount = 1, .DamageFactor = 1});
  const Entity first = arena.addMonster({2, 0, 0}, 100), behind = arena.addMonster({5, 0, 0}, 100);
  fire(shot(1));
  arena.runSeconds(1);
  // When the bullet bounces, the monster it has just hit is the nearest one. Choosing it again
  // would take 20 hit points from it and none from the other.
  EXPECT_FLOAT_EQ(damageTaken(first), 10);
  EXPECT_FLOAT_EQ(damageTaken(behind), 10);
}

TEST_F(BulletFlight, BulletsSplitIntoFansAndRows) {
  arena.config().BulletConfig.add({.Id = 1, .Scale = 1, .Dist = 8, .Velocity = 8, .SplitCount = 4, .SplitParam = 10});
  arena.config().BulletConfig.add({.Id = 2, .Scale = 1, .Dist = 8, .Velocity = 8, .HorizCount = 3, .HorizParam = 0.5f});
  fire(shot(1));
  arena.runFrames();
  std::vector<float> angles;
  // The y component is the sine of the angle. For such small angles, multiplying it by the degrees
  // per radian is close enough: 15 degrees give 14.8, which rounds to 15.
  for (const vec3 direction : directions()) angles.push_back(std::round(direction.y * 57.29578f));
  // Four bullets 10 degrees apart are centred on the direction of the shot, so none of them flies
  // straight ahead.
  EXPECT_THAT(angles, testing::UnorderedElementsAre(-5, 5, -15, 15));

  // The fan flies 8 units at a speed of 8, so after 2 s it is gone and can't be mistaken for the
  // bullets of the row.
  arena.runSeconds(2);
  fire(shot(2));
  arena.runFrames();
  std::vector<float> sideOffsets;
  arena.world.each<BulletProperties, LocalTransform>(
      [&](BulletProperties&, LocalTransform& transform) { sideOffsets.push_back(transform.position.y); });
  // These bullets fly along x, so y still shows their offset from the middle one.
  EXPECT_THAT(sideOffsets, testing::UnorderedElementsAre(0, 0.5f, -0.5f));
}

TEST_F(BulletFlight, HugeSplitCountsAreLimited) {
  // Either count alone would be far too many entities, and their product doesn't fit into 32 bits.
  arena.config().BulletConfig.add(
      {.Id = 1, .Scale = 1, .Dist = 8, .Velocity = 8, .HorizCount = 1'000'000'000, .SplitCount = 1'000'000'000});
  fire(shot(1));
  arena.runFrames(3);
  EXPECT_LE(arena.count<BulletProperties>(), 5000);
}

// A removed bullet exists for one more frame, in which it must not explode again.
TEST_F(BulletFlight, BulletExplodesOnce) {
  arena.config().BulletConfig.add(
      {.Id = 1, .Scale = 1, .Dist = 1, .Velocity = 8, .BombRadius = 2, .BombDoodadId = 2, .DamageFactor = 1});
  arena.config().BulletConfig.add({.Id = 2, .ResourceId = 1, .Scale = 1, .IsDoodad = true, .DoodadInterval = 1});
  // The bullet ends at a distance of 1, so it can't touch this monster. The explosion with a
  // radius of 2 does reach it, and a second one would double the damage and leave another doodad.
  const Entity enemy = arena.addMonster({2.5f, 0, 0}, 100);
  fire(shot(1));
  arena.runSeconds(0.5f);
  EXPECT_FLOAT_EQ(damageTaken(enemy), 10);
  EXPECT_EQ(arena.count<DoodadProperties>(), 1);
}

TEST_F(BulletFlight, HomingWorksWithLongFrames) {
  arena.config().BulletConfig.add({.Id = 1, .Scale = 1, .Dist = 20, .Velocity = 2, .DamageFactor = 1});
  arena.config().BulletBehaviourConfig.add({.Id = 1,
                                            .BulletId = 1,
                                            .TriggerAction = EBulletBehaviourTrigger::Delay,
                                            .Action = EBulletBehaviourAction::HeadingToNearEnemy,
                                            .Param1 = 10,
                                            .Param2 = 50});
  const Entity enemy = arena.addMonster({3, 0, 0}, 100);
  // The bullet moves 0.2 units in each of these long frames, and it starts at a right angle to the
  // enemy. Steering that overshoots in such coarse steps could circle the enemy without hitting
  // it.
  arena.frameTime = 0.1f;
  fire(shot(1, {0, 1, 0}));
  arena.runSeconds(3);
  EXPECT_FLOAT_EQ(damageTaken(enemy), 10);
}

TEST_F(BulletFlight, HomingIgnoresDeadEnemies) {
  arena.config().BulletConfig.add({.Id = 1, .Scale = 1, .Dist = 20, .Velocity = 4, .DamageFactor = 1});
  arena.config().BulletBehaviourConfig.add({.Id = 1,
                                            .BulletId = 1,
                                            .TriggerAction = EBulletBehaviourTrigger::Delay,
                                            .Action = EBulletBehaviourAction::HeadingToNearEnemy,
                                            .Param1 = 10,
                                            .Param2 = 10});
  // The corpse is 2 units away and the living monster 4, so a search by distance alone would pick
  // the corpse.
  const Entity corpse = arena.addMonster({0, 2, 0}, 100), alive = arena.addMonster({0, -4, 0}, 100);
  arena.creature(corpse).InDead = true;
  fire(shot(1));
  arena.runSeconds(3);
  EXPECT_FLOAT_EQ(damageTaken(alive), 10);
}

// If triggers fire in consecutive frames, running the first behaviour must not cancel the second.
TEST_F(BulletFlight, BehavioursOfConsecutiveFramesAllRun) {
  arena.config().BulletConfig.add({.Id = 1, .Scale = 1, .Dist = 20, .Velocity = 1});
  // Behaviour id is triggered after id frames and sets the velocity to id + 1, so the bullet
  // should have the velocities 2, 3, 4 and 5 in turn. A cancelled behaviour shows up as the value
  // of the frame before.
  for (int id = 1; id <= 4; ++id)
    arena.config().BulletBehaviourConfig.add({.Id = id,
                                              .BulletId = 1,
                                              .TriggerAction = EBulletBehaviourTrigger::Delay,
                                              .TriggerParam1 = id * arena.frameTime,
                                              .Action = EBulletBehaviourAction::SetVelocity,
                                              .Param1 = id + 1.0});
  const Entity bullet = fire(shot(1));
  for (int id = 1; id <= 4; ++id) {
    arena.runFrames();
    EXPECT_FLOAT_EQ(arena.component<BulletDirectMove>(bullet).Velocity, static_cast<float>(id + 1));
  }
}

TEST_F(BulletFlight, BackwardFlightEndsAtMaximumDistance) {
  // The bullet stops after 1 s, having flown 5 of its 8 units, and then flies backwards, passing
  // its start after 2 s. It would go on for ever if the distance were checked only in the forward
  // direction.
  arena.config().BulletConfig.add({.Id = 1, .Scale = 1, .Dist = 8, .Velocity = 10, .Acceleration = -10});
  fire(shot(1));
  arena.runSeconds(5);
  EXPECT_EQ(arena.count<BulletProperties>(), 0);
}

TEST_F(BulletFlight, BulletBouncesInwardAtScreenEdge) {
  arena.singleton<GlobalData>().ScreenBound = {-2, -2, 2, 2};
  arena.world.append(hero, BuffData{.BuffType = ::BuffType::BulletScreenBounce, .AddValue = 1});
  // In both rounds the bullet flies to the right, since a negative velocity is combined with a
  // direction to the left. An edge check that looked at the direction alone would fail in the
  // second round.
  for (const float velocity : {5.0f, -5.0f}) {
    arena.config().BulletConfig.add(
        {.Id = 10 + static_cast<int>(velocity), .Scale = 1, .Dist = 8, .Velocity = velocity});
    BulletCreateBuffer request = shot(10 + static_cast<int>(velocity), {velocity > 0 ? 1 : -1, 0, 0});
    request.Gun = hero; // only bullets of a gun bounce off the screen edge; any entity can stand for the gun
    const Entity bullet = fire(request);
    arena.runSeconds(1);
    // The edge at 2 is reached after 0.4 s, and the remaining 3 units lead back to about -1.
    // Without a bounce the bullet would be at 5.
    EXPECT_LT(arena.position(bullet).x, 1) << velocity;
    // The next round needs the arena without this bullet, because fire looks for the one that
    // exists.
    arena.world.destroy(bullet);
  }
}

TEST_F(BulletFlight, ReflectedBulletHurtsItsShooter) {
  arena.config().BulletConfig.add({.Id = 1,
                                   .ResourceId = Arena::kResource,
                                   .Scale = 1,
                                   .Dist = 8,
                                   .Velocity = 4,
                                   .BombRadius = 1,
                                   .DamageFactor = 1});
  arena.world.append(hero, BuffData{.BuffType = ::BuffType::ReflectBullet});
  const Entity enemy = arena.addMonster({3, 0, 0}, 100), beside = arena.addMonster({3, 1, 0}, 100);
  BulletCreateBuffer request = shot(1, {-1, 0, 0});
  request.ShootPos = {2, 0, 0};
  request.ParentCreature = enemy;
  request.AtkValue.Team = ETeamId::Monster;
  const Entity bullet = fire(request);
  // The bullet follows the hero at first. It has to give up this target when it is reflected, or
  // it would not get back to its shooter.
  arena.component<BulletDirectMove>(bullet).HeadingToTarget = hero;
  arena.runSeconds(3);
  EXPECT_FLOAT_EQ(arena.creature(hero).CurHp, 2); // the hero is still hurt by the bullet that it reflects
  EXPECT_FLOAT_EQ(damageTaken(enemy), 10);
  // This monster is one unit beside the shooter and is hurt by the explosion, which now counts
  // against the monsters.
  EXPECT_FLOAT_EQ(damageTaken(beside), 10);
}

TEST_F(BulletFlight, BulletReflectedByMonsterBecomesMonsterBullet) {
  arena.config().BulletConfig.add(
      {.Id = 1, .ResourceId = Arena::kResource, .Scale = 1, .Dist = 8, .Velocity = 4, .DamageFactor = 1});
  arena.config().BulletConfig.add({.Id = 2, .Scale = 1, .Dist = 8, .Velocity = 4, .DamageFactor = 1});
  const Entity reflector = arena.addMonster({4, 0, 0}, 100);
  arena.world.append(reflector, BuffData{.BuffType = ::BuffType::ReflectBullet});
  const Entity bullet = fire(shot(1));
  // At a speed of 4 the bullet has met the reflector by now and is on its way back. The checks
  // below need it still in flight, as the same entity.
  arena.runSeconds(1);
  EXPECT_TRUE(arena.world.get<MonsterBulletTag>(bullet)) << "DestroyViewRangeBullet can remove it";
  EXPECT_EQ(arena.component<HybridLinkTag>(bullet).Id, 2101) << "drawn as a monster's bullet";
  arena.runSeconds(2);
  EXPECT_FLOAT_EQ(arena.creature(hero).CurHp, 2);
  fire(shot(2)); // row 2 has no picture, and bullets without a picture are not reflected
  arena.runSeconds(3);
  EXPECT_FLOAT_EQ(arena.creature(hero).CurHp, 2);
}

TEST(BulletHelper, RotationPointsAlongFlightDirection) {
  for (int angle = 0; angle < 360; angle += 15) {
    // An unrotated bullet points along +y, so turning that vector must give the direction of
    // flight.
    const vec3 direction(std::cos(angle * kToRadians), std::sin(angle * kToRadians), 0);
    EXPECT_LT(glm::length(BulletHelper::CalcRotation(direction) * vec3(0, 1, 0) - direction), 1e-5f) << angle;
  }
  // Straight down is the exact opposite of the unrotated direction, where the axis of the rotation
  // is ambiguous. The loop doesn't hit this case exactly, because its cosine of 270 degrees is
  // rounded.
  EXPECT_LT(glm::length(BulletHelper::CalcRotation({0, -1, 0}) * vec3(0, 1, 0) - vec3(0, -1, 0)), 1e-6f);
}

} // namespace
