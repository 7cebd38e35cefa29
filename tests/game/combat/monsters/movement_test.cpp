/*
 * Checks monster movement and targeting by running single systems on a small arena and comparing
 * positions with distances worked out from speed and time. A test sets the target and the move
 * mode as components, runs frames of 1/64 s and reads the components back. The formation lifetime
 * test instead sends a spawn request and lets the arena run its own frames.
 */
#include "game/combat/monsters/systems.h"
#include "tests/game/combat/monsters/monster_fixture.h"

#include <gtest/gtest.h>

#include <functional>

using namespace Combat;

namespace {

// Must match the default frame length of MonsterFixture::runFrame, because the expected distances
// below count on 64 frames being one second.
constexpr float kFramesPerSecond = 64; // number of frames in a second

struct MoveCase {
  const char* name;
  std::function<void(MonsterFixture&, Entity)> addMode;
  void (*runSystem)(MonsterFixture&);
  const char* movesWhile; // letters of the states in which the monster still moves; explained at kMoveCases
};

// The lambda holds its own copy of the mode, so a table row gives a new monster the same starting
// values in every state.
template<class Mode> auto modeAdder(Mode mode) {
  return [mode](MonsterFixture& field, Entity monster) { field.world.put(monster, mode); };
}
template<class System> void runSystem(MonsterFixture& field) { field.runFrame<System>(); }

// Letters of the states: r: rooted, a: attacking, f: frozen, p: all monsters are paused, s: all monsters are paused,
// but this one is a summon, d: dead.
const MoveCase kMoveCases[] = {
    {"Direct", modeAdder(MonsterDirectMove{.Speed = 1}), runSystem<MonsterMoveDirectSystem>, "s"},
    {"KeepDist", modeAdder(MonsterKeepDistMove{.Speed = 1, .StopDist = 1}), runSystem<MonsterMoveKeepDistSystem>, "s"},
    {"Round", modeAdder(MonsterAroundMove{.Speed = 1, .Dist = 3}), runSystem<MonsterMoveAroundSystem>, "as"},
    {"RandomEnemy", modeAdder(MonsterMoveRandomEnemy{.MaxDist = 20, .Speed = 1, .TurnSpeed = 9}),
     runSystem<MonsterMoveRandomEnemySystem>, "afs"},
    {"ToFormationCenter", modeAdder(MonsterMoveToCenter{.Speed = 1, .ToCenter = true, .MaxMoveTime = 9}),
     runSystem<MonsterMove_ToCenter>, "as"},
    {"PatrolEnemyDirection", modeAdder(MonsterMovePatrolEnemyDirection{.Speed = 1, .MaxDist = 9}),
     runSystem<MonsterMovePatrolDirSystem>, "as"},
    {"PatrolLR", modeAdder(MonsterMovePatrolLR{.Speed = 1, .MaxDist = 9}), runSystem<MonsterMovePatrolLRSystem>, "as"},
    {"FollowMaster", modeAdder(MonsterMoveFollowMaster{.KeepDist = 2}), runSystem<MonsterMoveFollowMasterSystem>, "as"},
};

// A single frame is enough: at speed 1 a step is 1/64, and the comparison is exact. Each pair of
// mode and state gets a new fixture, so no pause or flag carries over to the next.
TEST(MonsterMovement, EachMoveModeStopsInItsStates) {
  for (const MoveCase& moveCase : kMoveCases)
    for (const char state : std::string("-rafpsd")) {
      MonsterFixture field;
      const Entity monster = field.addMonster({5, 0, 0});
      moveCase.addMode(field, monster);
      field.component<MonsterTarget>(monster) = {true, vec3(0)};
      auto& creature = field.component<CreatureProperties>(monster);
      if (state == 'r') field.world.setEnabled<DisableMoveTag>(monster, true);
      if (state == 'a') field.world.setEnabled<MonsterAttacking>(monster, true);
      if (state == 'f') creature.InFreeze = true;
      // Both letters set the same global pause; the summon flag added for 's' is what must let the
      // monster move on.
      if (state == 'p' || state == 's') field.singleton<GlobalMonsterPause>().InMonsterPause = true;
      if (state == 's') creature.IsSummon = true;
      if (state == 'd') creature.InDead = true;
      moveCase.runSystem(field);
      // '-' stands for no special state and isn't listed in the table. Direct, for example, must
      // move in '-' and 's' and stand still in r, a, f, p and d.
      const bool moves = state == '-' || std::string(moveCase.movesWhile).find(state) != std::string::npos;
      EXPECT_EQ(field.position(monster) != vec3(5, 0, 0), moves) << moveCase.name << " in state " << state;
    }
}

// From 5 at speed 2, one second leads to 3. Two more would lead to -1, but StopDist halts the
// monster at 2, give or take one step of 2/64 = 0.031.
TEST(MonsterMovement, DirectStopsAtDistanceAndBacksAway) {
  MonsterFixture field;
  const Entity monster = field.addMonster({5, 0, 0});
  field.component<MonsterTarget>(monster) = {true, vec3(0)};
  field.world.put(monster, MonsterDirectMove{.CanTurn = true, .Speed = 2, .StopDist = 2});
  field.runFrames<MonsterMoveDirectSystem>(1 * kFramesPerSecond);
  EXPECT_NEAR(field.position(monster).x, 3, 0.001f);
  EXPECT_TRUE(field.component<CreatureProperties>(monster).LookingLeft);
  field.runFrames<MonsterMoveDirectSystem>(2 * kFramesPerSecond);
  EXPECT_NEAR(field.position(monster).x, 2, 0.04f);
  EXPECT_FALSE(field.component<CreatureProperties>(monster).InMove);

  // KeepPercent sets the retreat distance as a share of StopDist: 0.75 * 2 = 1.5. The target moves
  // to within 1 of the monster, which therefore backs off to 1 + 1.5 = 2.5.
  field.component<MonsterDirectMove>(monster).KeepPercent = 0.75f;
  field.component<MonsterTarget>(monster).Pos = {1, 0, 0};
  field.runFrames<MonsterMoveDirectSystem>(1 * kFramesPerSecond);
  EXPECT_NEAR(field.position(monster).x, 2.5f, 0.04f);
}

// The 4 units down to StopDist take two seconds. The next four seconds cover 8 units of arc, which
// at radius 4 is 2 radians; clockwise from the top that ends at x = 4 * sin(2) = 3.6, y = 4 *
// cos(2) = -1.7.
TEST(MonsterMovement, KeepDistCirclesTargetUntilWall) {
  MonsterFixture field;
  const Entity monster = field.addMonster({0, 8, 0});
  field.component<MonsterTarget>(monster) = {true, vec3(0)};
  field.world.put(monster, MonsterKeepDistMove{.Speed = 2, .StopDist = 4});
  field.runFrames<MonsterMoveKeepDistSystem>(2 * kFramesPerSecond);
  EXPECT_NEAR(field.position(monster).y, 4, 0.1f);
  field.runFrames<MonsterMoveKeepDistSystem>(4 * kFramesPerSecond);
  EXPECT_NEAR(glm::length(field.position(monster)), 4, 0.01f);
  EXPECT_GT(field.position(monster).x, 3); // has moved clockwise

  // The wall's upper edge is 1.5 - 0.5 = 1 below the monster. The clockwise path leads down and
  // left here, so it runs into the wall.
  const Entity wall = field.world.create({});
  field.world.put(wall, LocalTransform{field.position(monster) - vec3(0, 1.5f, 0)});
  field.world.put(wall, Body{.halfSize = {5, 0.5f}, .layer = PhysicsLayers::Obstacle});
  field.runFrames<MonsterMoveKeepDistSystem>(3 * kFramesPerSecond);
  EXPECT_FALSE(field.component<CreatureProperties>(monster).InMove);
  EXPECT_GT(field.position(monster).y, field.position(wall).y + 0.5f);

  // The target is now too close, so the monster backs away.
  field.component<MonsterTarget>(monster).Pos = field.position(monster) + vec3(-1, 0, 0);
  // After one second of retreat at speed 2 the distance is 1 + 2 = 3, still less than StopDist 4,
  // so the monster moves for the whole second.
  const float before = field.position(monster).x;
  field.runFrames<MonsterMoveKeepDistSystem>(1 * kFramesPerSecond);
  EXPECT_NEAR(field.position(monster).x, before + 2, 0.01f);
}

// The master stands 10 away from where the summons appear, so the expected positions tell a path
// around the master from one around the spawn position. The Speed of MonsterAroundMove counts
// turns per second: 0.25 for one second ends to the right of the master, at 10 + 2 = 12.
TEST(MonsterMovement, SummonsCircleAndFollowMaster) {
  MonsterFixture field;
  field.position(field.hero) = {10, 0, 0};
  const Entity circling = field.addMonster({0, 0, 0}, ETeamId::Player, ECreatureType::Summon);
  field.world.put(circling, SummonParent{1, field.hero});
  field.world.put(circling, MonsterAroundMove{.Speed = 0.25f, .Dist = 2});
  const Entity following = field.addMonster({0, 0, 0}, ETeamId::Player, ECreatureType::Summon);
  field.world.put(following, SummonParent{1, field.hero});
  field.world.put(following, MonsterMoveFollowMaster{.KeepDist = 2, .Angle = 180});

  // One second is enough for a quarter of a turn.
  field.runFrames<MonsterMoveAroundSystem, MonsterMoveFollowMasterSystem>(1 * kFramesPerSecond);
  EXPECT_NEAR(glm::distance(field.position(circling), vec3(12, 0, 0)), 0, 0.001f);
  field.runFrames<MonsterMoveAroundSystem, MonsterMoveFollowMasterSystem>(3 * kFramesPerSecond);
  // Angle 180 is straight below the master, at KeepDist 2. The summon may stop slightly short of
  // that point.
  EXPECT_NEAR(glm::distance(field.position(following), vec3(10, -2, 0)), 0, 0.11f);
  EXPECT_FALSE(field.component<CreatureProperties>(following).InMove);

  field.world.destroy(field.hero); // summons without a master move around the position where they were spawned
  field.runFrames<MonsterMoveAroundSystem, MonsterMoveFollowMasterSystem>(4 * kFramesPerSecond);
  EXPECT_NEAR(glm::length(field.position(circling)), 2, 0.001f);
  EXPECT_NEAR(glm::distance(field.position(following), vec3(0, -2, 0)), 0, 0.11f);

  // In frames as long as 0.1 s, the summon moves far in one step, but it must not overshoot its destination.
  field.component<MonsterMoveFollowMaster>(following).KeepDist = 0.05f;
  for (int i = 0; i < 20; ++i) field.runFrame<MonsterMoveFollowMasterSystem>(0.1f);
  EXPECT_NEAR(glm::length(field.position(following)), 0, 0.2f);
}

// Summon and master both start at the origin. The banned monster at distance 3 fits the ranges and
// is ruled out by its flag alone, while the one at 8 is within MaxDist 9 but beyond ParentMaxDist
// 6.
TEST(MonsterMovement, RandomEnemyVisitsOnlyAllowedEnemies) {
  MonsterFixture field;
  const Entity summon = field.addMonster({0, 0, 0}, ETeamId::Player, ECreatureType::Summon);
  field.world.put(summon, SummonParent{1, field.hero});
  field.world.put(summon,
                  MonsterMoveRandomEnemy{
                      .MinDist = 1, .MaxDist = 9, .ParentMinDist = 1, .ParentMaxDist = 6, .Speed = 4, .TurnSpeed = 20});
  const Entity banned = field.addMonster({0, 3, 0});
  field.component<CreatureProperties>(banned).BanSummonTarget = true;
  field.addMonster({8, 0, 0});    // too far from the master
  field.addMonster({0.5f, 0, 0}); // too near to the master
  const Entity first = field.addMonster({4, 0, 0});
  const auto& mode = field.component<MonsterMoveRandomEnemy>(summon);

  field.runFrame<MonsterMoveRandomEnemySystem>();
  EXPECT_EQ(mode.CurrentTarget, first);
  // One second at speed 4 covers the 4 units to the first enemy, which then becomes PrevTarget and
  // isn't chosen again right away.
  field.runFrames<MonsterMoveRandomEnemySystem>(1 * kFramesPerSecond);
  EXPECT_EQ(mode.PrevTarget, first);
  EXPECT_NE(mode.CurrentTarget, first);

  const Entity second = field.addMonster({4, 4, 0});
  field.runFrames<MonsterMoveRandomEnemySystem>(2);
  EXPECT_EQ(mode.CurrentTarget, second);
  field.world.destroy(second);
  field.runFrame<MonsterMoveRandomEnemySystem>();
  EXPECT_FALSE(mode.CurrentTarget);
}

// Moving 3 s at speed 2 covers 6 units, so MaxMoveTime ends the phase at 2, before the centre is
// reached. Loop then reverses the direction for the way back to 8.
TEST(MonsterMovement, FormationsCloseInAndOpenAgain) {
  MonsterFixture field;
  const Entity monster = field.addMonster({8, 0, 0});
  field.world.put(
      monster, MonsterMoveToCenter{.Speed = 2, .Loop = true, .BornPos = {8, 0, 0}, .ToCenter = true, .MaxMoveTime = 3});
  field.runFrames<MonsterMove_ToCenter>(3 * kFramesPerSecond);
  EXPECT_NEAR(field.position(monster).x, 2, 0.05f);
  field.runFrames<MonsterMove_ToCenter>(3 * kFramesPerSecond);
  EXPECT_NEAR(field.position(monster).x, 8, 0.05f);
}

// The lifetime comes from DelayDestroy in the request. An Interval of 90 gives four monsters,
// which patrol at 0.5 s; by 1.5 s the delay of 1 s is over and those that remain must be marked
// dead.
TEST(MonsterMovement, PatrolLRDefaultsToFormationLifetime) {
  MonsterFixture field;
  field.config().MonsterConfig.add({.Id = 5,
                                    .Scale = 1,
                                    .Move = {EMonsterMoveMode::PatrolLR, 1, 9},
                                    .HpFac = 1,
                                    .AtkFac = 1,
                                    .ResId = MonsterFixture::kResource});
  field.sendRequest(
      SpawnFormationBuffer{.MonsterId = 5, .Hp = 1, .Interval = 90, .Width = 5, .Height = 5, .DelayDestroy = 1});
  field.runSeconds(0.5f);
  EXPECT_EQ(field.count<MonsterMovePatrolLR>(), 4);
  field.runSeconds(1);
  field.world.each<MonsterMovePatrolLR, CreatureProperties>(
      [](MonsterMovePatrolLR&, const CreatureProperties& creature) { EXPECT_TRUE(creature.InDead); });
}

// LocalCenterPos leads from each monster to their common centre at (5, 0): 1 - 1 = 0 and -1 + 1 =
// 0. The direction is taken from there to the target, so both go straight left by MaxDist 8, to x
// = -3. Aiming from their own positions would make the paths converge.
TEST(MonsterMovement, DirectionPatrolsMoveInParallel) {
  MonsterFixture field;
  Entity pair[2];
  for (Entity& monster : pair) {
    const float y = &monster == pair ? 1.0f : -1.0f;
    monster = field.addMonster({5, y, 0});
    field.component<MonsterTarget>(monster) = {true, vec3(0)};
    field.world.put(monster, MonsterMovePatrolEnemyDirection{
                                 .Speed = 4, .MaxDist = 8, .EndDestroy = y > 0, .LocalCenterPos = {0, -y, 0}});
  }
  field.runFrames<MonsterMovePatrolDirSystem>(3 * kFramesPerSecond);
  EXPECT_NEAR(glm::distance(field.position(pair[0]), vec3(-3, 1, 0)), 0, 0.5f);
  EXPECT_NEAR(glm::distance(field.position(pair[1]), vec3(-3, -1, 0)), 0, 0.5f);
  // The first monster has EndDestroy and dies at the end of its path without drops. The other must
  // survive for the check with Loop.
  EXPECT_TRUE(field.world.isEnabled<EnterDieTag>(pair[0]) && field.component<EnterDieTag>(pair[0]).BanDrop);
  EXPECT_FALSE(field.world.isEnabled<EnterDieTag>(pair[1]));

  // With Loop, the monster aims at the target again from its new position.
  field.component<MonsterMovePatrolEnemyDirection>(pair[1]).Loop = true;
  field.runFrames<MonsterMovePatrolDirSystem>(1 * kFramesPerSecond);
  EXPECT_GT(field.position(pair[1]).x, 0);
}

// The sweep is centred on the target: MaxDist 8 gives x from 1 - 4 = -3 to 1 + 4 = 5, at the
// target's y. The first frame puts the monster at the start, wherever it was; the tolerance covers
// one step of 4/64 = 0.0625.
TEST(MonsterMovement, PatrolLRStartsBesideTarget) {
  MonsterFixture field;
  const Entity monster = field.addMonster({5, 3, 0});
  field.component<MonsterTarget>(monster) = {true, {1, 1, 0}};
  field.world.put(monster, MonsterMovePatrolLR{.Speed = 4, .MaxDist = 8, .MoveLeft = true});
  field.runFrame<MonsterMovePatrolLRSystem>();
  // Each sweep toggles MoveLeft first, so this one starts at the left and goes right.
  EXPECT_NEAR(glm::distance(field.position(monster), vec3(-3, 1, 0)), 0, 0.07f);
  field.runFrames<MonsterMovePatrolLRSystem>(2 * kFramesPerSecond);
  EXPECT_NEAR(glm::distance(field.position(monster), vec3(5, 1, 0)), 0, 0.07f);
}

TEST(MonsterTargeting, MonstersTargetHeroAndSummonsNearestEnemy) {
  MonsterFixture field;
  field.position(field.hero) = {2, 3, 0};
  const Entity monster = field.addMonster({5, 0, 0}), taunted = field.addMonster({9, 0, 0});
  field.world.put(taunted, ForceTargetTag{.Target = {7, 7, 0}});
  const Entity summon = field.addMonster({0, 0, 0}, ETeamId::Player, ECreatureType::Summon);
  field.world.put(summon, SummonParent{1, field.hero});
  field.component<CreatureProperties>(summon).IsSummon = true;
  field.runFrame<MonsterHatredSystem>();
  EXPECT_EQ(field.component<MonsterTarget>(monster).Pos, vec3(2, 3, 0));
  EXPECT_EQ(field.component<MonsterTarget>(taunted).Pos, vec3(7, 7, 0));
  EXPECT_EQ(field.component<MonsterTarget>(summon).Pos, vec3(5, 0, 0));

  // With the nearest enemy banned, the summon must switch to the one at 9 despite the pause. The
  // hero is moved too; otherwise an unchanged target would prove nothing about the paused monster.
  field.component<CreatureProperties>(monster).BanSummonTarget = true;
  field.singleton<GlobalMonsterPause>().InMonsterPause = true;
  field.position(field.hero) = {0, 0, 0};
  field.runFrame<MonsterHatredSystem>();
  EXPECT_EQ(field.component<MonsterTarget>(monster).Pos, vec3(2, 3, 0)) << "paused monsters keep their target";
  EXPECT_EQ(field.component<MonsterTarget>(summon).Pos, vec3(9, 0, 0));
  field.component<CreatureProperties>(taunted).InDead = true;
  field.runFrame<MonsterHatredSystem>();
  EXPECT_FALSE(field.component<MonsterTarget>(summon).HasTarget);
}

// The area's last value is the distance beyond which a monster is moved: exactly 10 is still
// allowed, 10.1 isn't. With a height limit set, 50 units along y don't count, while 11 along x do.
TEST(MonsterTargeting, StragglersTeleportNearHero) {
  const struct {
    int heightLimit;
    vec3 from;
    bool teleports;
  } cases[] = {{0, {10, 0, 0}, false}, {0, {10.1f, 0, 0}, true}, {1, {0, 50, 0}, false}, {1, {-11, 0, 0}, true}};
  for (const auto& c : cases) {
    MonsterFixture field;
    field.singleton<GlobalData>().MapHeightLimit = c.heightLimit;
    const Entity monster = field.addMonster(c.from);
    field.component<MonsterTarget>(monster) = {true, vec3(0)};
    field.world.put(monster, MonsterTeleportData{{ESpawnShape::Ellipse, 4, 4, 0, 10}});
    field.runFrame<MonsterTeleportSystem>();
    if (c.teleports) {
      EXPECT_NEAR(glm::length(field.position(monster)), 3.4f, 0.001f);
    } else {
      EXPECT_EQ(field.position(monster), c.from);
    }
  }
}

} // namespace
