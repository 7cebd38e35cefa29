#include "game/combat/monsters/systems.h"
#include "tests/game/combat/monsters/field.h"

#include <gtest/gtest.h>

#include <functional>

using namespace Combat;

namespace {

constexpr float kSecond = 64; // frames

struct Way {
  const char* name;
  std::function<void(Field&, Entity)> give;
  void (*run)(Field&);
  const char* movesWhile; // of the states below
};

template<class Mode> auto give(Mode mode) {
  return [mode](Field& field, Entity monster) { field.world.put(monster, mode); };
}
template<class System> void step(Field& field) { field.frame<System>(); }

// r rooted, a attacking, f frozen, p monster freeze, s the same for a summon
const Way kWays[] = {
    {"Direct", give(MonsterDirectMove{.Speed = 1}), step<MonsterMoveDirectSystem>, "s"},
    {"KeepDist", give(MonsterKeepDistMove{.Speed = 1, .StopDist = 1}), step<MonsterMoveKeepDistSystem>, "s"},
    {"Round", give(MonsterAroundMove{.Speed = 1, .Dist = 3}), step<MonsterMoveAroundSystem>, "as"},
    {"RandomEnemy", give(MonsterMoveRandomEnemy{.MaxDist = 20, .Speed = 1, .TurnSpeed = 9}),
     step<MonsterMoveRandomEnemySystem>, "afs"},
    {"ToFormationCenter", give(MonsterMoveToCenter{.Speed = 1, .ToCenter = true, .MaxMoveTime = 9}),
     step<MonsterMove_ToCenter>, "as"},
    {"PatrolEnemyDirection", give(MonsterMovePatrolEnemyDirection{.Speed = 1, .MaxDist = 9}),
     step<MonsterMovePatrolDirSystem>, "as"},
    {"PatrolLR", give(MonsterMovePatrolLR{.Speed = 1, .MaxDist = 9}), step<MonsterMovePatrolLRSystem>, "as"},
    {"FollowMaster", give(MonsterMoveFollowMaster{.KeepDist = 2}), step<MonsterMoveFollowMasterSystem>, "as"},
};

TEST(MonsterMovement, StatesThatStopEachWayOfMoving) {
  for (const Way& way : kWays)
    for (const char state : std::string("-rafpsd")) {
      Field field;
      const Entity monster = field.monster({5, 0, 0});
      way.give(field, monster);
      field.of<MonsterTarget>(monster) = {true, vec3(0)};
      auto& creature = field.of<CreatureProperties>(monster);
      if (state == 'r') field.world.setEnabled<DisableMoveTag>(monster, true);
      if (state == 'a') field.world.setEnabled<MonsterAttacking>(monster, true);
      if (state == 'f') creature.InFreeze = true;
      if (state == 'p' || state == 's') field.one<GlobalMonsterPause>().InMonsterPause = true;
      if (state == 's') creature.IsSummon = true;
      if (state == 'd') creature.InDead = true;
      way.run(field);
      const bool moves = state == '-' || std::string(way.movesWhile).find(state) != std::string::npos;
      EXPECT_EQ(field.place(monster) != vec3(5, 0, 0), moves) << way.name << " in state " << state;
    }
}

TEST(MonsterMovement, DirectStopsInFrontOfTheTargetAndBacksAway) {
  Field field;
  const Entity monster = field.monster({5, 0, 0});
  field.of<MonsterTarget>(monster) = {true, vec3(0)};
  field.world.put(monster, MonsterDirectMove{.CanTurn = true, .Speed = 2, .StopDist = 2});
  field.frames<MonsterMoveDirectSystem>(1 * kSecond);
  EXPECT_NEAR(field.place(monster).x, 3, 0.001f);
  EXPECT_TRUE(field.of<CreatureProperties>(monster).LookingLeft);
  field.frames<MonsterMoveDirectSystem>(2 * kSecond);
  EXPECT_NEAR(field.place(monster).x, 2, 0.04f);
  EXPECT_FALSE(field.of<CreatureProperties>(monster).InMove);

  field.of<MonsterDirectMove>(monster).KeepPercent = 0.75f;
  field.of<MonsterTarget>(monster).Pos = {1, 0, 0};
  field.frames<MonsterMoveDirectSystem>(1 * kSecond);
  EXPECT_NEAR(field.place(monster).x, 2.5f, 0.04f);
}

TEST(MonsterMovement, KeepDistComesToItsRingAndCirclesUntilAWallStopsIt) {
  Field field;
  const Entity monster = field.monster({0, 8, 0});
  field.of<MonsterTarget>(monster) = {true, vec3(0)};
  field.world.put(monster, MonsterKeepDistMove{.Speed = 2, .StopDist = 4});
  field.frames<MonsterMoveKeepDistSystem>(2 * kSecond);
  EXPECT_NEAR(field.place(monster).y, 4, 0.1f);
  field.frames<MonsterMoveKeepDistSystem>(4 * kSecond);
  EXPECT_NEAR(glm::length(field.place(monster)), 4, 0.01f);
  EXPECT_GT(field.place(monster).x, 3); // clockwise

  const Entity wall = field.world.create({});
  field.world.put(wall, LocalTransform{field.place(monster) - vec3(0, 1.5f, 0)});
  field.world.put(wall, Body{.halfSize = {5, 0.5f}, .layer = PhysicsLayers::Obstacle});
  field.frames<MonsterMoveKeepDistSystem>(3 * kSecond);
  EXPECT_FALSE(field.of<CreatureProperties>(monster).InMove);
  EXPECT_GT(field.place(monster).y, field.place(wall).y + 0.5f);

  field.of<MonsterTarget>(monster).Pos = field.place(monster) + vec3(-1, 0, 0); // too close
  const float before = field.place(monster).x;
  field.frames<MonsterMoveKeepDistSystem>(1 * kSecond);
  EXPECT_NEAR(field.place(monster).x, before + 2, 0.01f);
}

TEST(MonsterMovement, SummonsCircleAndFollowTheirMaster) {
  Field field;
  field.place(field.hero) = {10, 0, 0};
  const Entity circling = field.monster({0, 0, 0}, ETeamId::Player, ECreatureType::Summon);
  field.world.put(circling, SummonParent{1, field.hero});
  field.world.put(circling, MonsterAroundMove{.Speed = 0.25f, .Dist = 2});
  const Entity following = field.monster({0, 0, 0}, ETeamId::Player, ECreatureType::Summon);
  field.world.put(following, SummonParent{1, field.hero});
  field.world.put(following, MonsterMoveFollowMaster{.KeepDist = 2, .Angle = 180});

  field.frames<MonsterMoveAroundSystem, MonsterMoveFollowMasterSystem>(1 * kSecond); // a quarter of a turn
  EXPECT_NEAR(glm::distance(field.place(circling), vec3(12, 0, 0)), 0, 0.001f);
  field.frames<MonsterMoveAroundSystem, MonsterMoveFollowMasterSystem>(3 * kSecond);
  EXPECT_NEAR(glm::distance(field.place(following), vec3(10, -2, 0)), 0, 0.11f);
  EXPECT_FALSE(field.of<CreatureProperties>(following).InMove);

  field.world.destroy(field.hero); // whoever has lost his master stays where he was born
  field.frames<MonsterMoveAroundSystem, MonsterMoveFollowMasterSystem>(4 * kSecond);
  EXPECT_NEAR(glm::length(field.place(circling)), 2, 0.001f);
  EXPECT_NEAR(glm::distance(field.place(following), vec3(0, -2, 0)), 0, 0.11f);

  field.of<MonsterMoveFollowMaster>(following).KeepDist = 0.05f; // in a hurry, but never past its place
  for (int i = 0; i < 20; ++i) field.frame<MonsterMoveFollowMasterSystem>(0.1f);
  EXPECT_NEAR(glm::length(field.place(following)), 0, 0.2f);
}

TEST(MonsterMovement, RandomEnemyGoesFromOneAllowedEnemyToTheNext) {
  Field field;
  const Entity summon = field.monster({0, 0, 0}, ETeamId::Player, ECreatureType::Summon);
  field.world.put(summon, SummonParent{1, field.hero});
  field.world.put(summon,
                  MonsterMoveRandomEnemy{
                      .MinDist = 1, .MaxDist = 9, .ParentMinDist = 1, .ParentMaxDist = 6, .Speed = 4, .TurnSpeed = 20});
  const Entity banned = field.monster({0, 3, 0});
  field.of<CreatureProperties>(banned).BanSummonTarget = true;
  field.monster({8, 0, 0});    // too far from the master
  field.monster({0.5f, 0, 0}); // too near to him
  const Entity first = field.monster({4, 0, 0});
  const auto& mode = field.of<MonsterMoveRandomEnemy>(summon);

  field.frame<MonsterMoveRandomEnemySystem>();
  EXPECT_EQ(mode.CurrentTarget, first);
  field.frames<MonsterMoveRandomEnemySystem>(1 * kSecond);
  EXPECT_EQ(mode.PrevTarget, first);
  EXPECT_NE(mode.CurrentTarget, first);

  const Entity second = field.monster({4, 4, 0});
  field.frames<MonsterMoveRandomEnemySystem>(2);
  EXPECT_EQ(mode.CurrentTarget, second);
  field.world.destroy(second);
  field.frame<MonsterMoveRandomEnemySystem>();
  EXPECT_FALSE(mode.CurrentTarget);
}

TEST(MonsterMovement, FormationsCloseInAndOpenAgain) {
  Field field;
  const Entity monster = field.monster({8, 0, 0});
  field.world.put(
      monster, MonsterMoveToCenter{.Speed = 2, .Loop = true, .BornPos = {8, 0, 0}, .ToCenter = true, .MaxMoveTime = 3});
  field.frames<MonsterMove_ToCenter>(3 * kSecond);
  EXPECT_NEAR(field.place(monster).x, 2, 0.05f);
  field.frames<MonsterMove_ToCenter>(3 * kSecond);
  EXPECT_NEAR(field.place(monster).x, 8, 0.05f);
}

TEST(MonsterMovement, SweepersWithoutALifeTimeEndWithTheirFormation) {
  Field field;
  field.config().MonsterConfig.add({.Id = 5,
                                    .Scale = 1,
                                    .Move = {EMonsterMoveMode::PatrolLR, 1, 9},
                                    .HpFac = 1,
                                    .AtkFac = 1,
                                    .ResId = Field::kResource});
  field.ask(SpawnFormationBuffer{.MonsterId = 5, .Hp = 1, .Interval = 90, .Width = 5, .Height = 5, .DelayDestroy = 1});
  field.seconds(0.5f);
  EXPECT_EQ(field.count<MonsterMovePatrolLR>(), 4);
  field.seconds(1);
  field.world.each<MonsterMovePatrolLR, CreatureProperties>(
      [](MonsterMovePatrolLR&, const CreatureProperties& creature) { EXPECT_TRUE(creature.InDead); });
}

TEST(MonsterMovement, PatrolsDashInParallelAndDieAtTheEnd) {
  Field field;
  Entity pair[2];
  for (Entity& monster : pair) {
    const float y = &monster == pair ? 1.0f : -1.0f;
    monster = field.monster({5, y, 0});
    field.of<MonsterTarget>(monster) = {true, vec3(0)};
    field.world.put(monster, MonsterMovePatrolEnemyDirection{
                                 .Speed = 4, .MaxDist = 8, .EndDestroy = y > 0, .LocalCenterPos = {0, -y, 0}});
  }
  field.frames<MonsterMovePatrolDirSystem>(3 * kSecond);
  EXPECT_NEAR(glm::distance(field.place(pair[0]), vec3(-3, 1, 0)), 0, 0.5f);
  EXPECT_NEAR(glm::distance(field.place(pair[1]), vec3(-3, -1, 0)), 0, 0.5f);
  EXPECT_TRUE(field.world.isEnabled<EnterDieTag>(pair[0]) && field.of<EnterDieTag>(pair[0]).BanDrop);
  EXPECT_FALSE(field.world.isEnabled<EnterDieTag>(pair[1]));

  field.of<MonsterMovePatrolEnemyDirection>(pair[1]).Loop = true; // aims anew, from where it stands
  field.frames<MonsterMovePatrolDirSystem>(1 * kSecond);
  EXPECT_GT(field.place(pair[1]).x, 0);
}

TEST(MonsterMovement, SweepsBeginAtTheFarEndOfTheTarget) {
  Field field;
  const Entity monster = field.monster({5, 3, 0});
  field.of<MonsterTarget>(monster) = {true, {1, 1, 0}};
  field.world.put(monster, MonsterMovePatrolLR{.Speed = 4, .MaxDist = 8, .MoveLeft = true});
  field.frame<MonsterMovePatrolLRSystem>();
  EXPECT_NEAR(glm::distance(field.place(monster), vec3(-3, 1, 0)), 0, 0.07f); // the first one goes right
  field.frames<MonsterMovePatrolLRSystem>(2 * kSecond);
  EXPECT_NEAR(glm::distance(field.place(monster), vec3(5, 1, 0)), 0, 0.07f);
}

TEST(MonsterTargeting, MonstersGoForTheHeroAndSummonsForTheNearestEnemy) {
  Field field;
  field.place(field.hero) = {2, 3, 0};
  const Entity monster = field.monster({5, 0, 0}), taunted = field.monster({9, 0, 0});
  field.world.put(taunted, ForceTargetTag{.Target = {7, 7, 0}});
  const Entity summon = field.monster({0, 0, 0}, ETeamId::Player, ECreatureType::Summon);
  field.world.put(summon, SummonParent{1, field.hero});
  field.of<CreatureProperties>(summon).IsSummon = true;
  field.frame<MonsterHatredSystem>();
  EXPECT_EQ(field.of<MonsterTarget>(monster).Pos, vec3(2, 3, 0));
  EXPECT_EQ(field.of<MonsterTarget>(taunted).Pos, vec3(7, 7, 0));
  EXPECT_EQ(field.of<MonsterTarget>(summon).Pos, vec3(5, 0, 0));

  field.of<CreatureProperties>(monster).BanSummonTarget = true;
  field.one<GlobalMonsterPause>().InMonsterPause = true;
  field.place(field.hero) = {0, 0, 0};
  field.frame<MonsterHatredSystem>();
  EXPECT_EQ(field.of<MonsterTarget>(monster).Pos, vec3(2, 3, 0)) << "frozen monsters think no further";
  EXPECT_EQ(field.of<MonsterTarget>(summon).Pos, vec3(9, 0, 0));
  field.of<CreatureProperties>(taunted).InDead = true;
  field.frame<MonsterHatredSystem>();
  EXPECT_FALSE(field.of<MonsterTarget>(summon).HasTarget);
}

TEST(MonsterTargeting, StragglersComeBackNearTheHero) {
  const struct {
    int height;
    vec3 from;
    bool back;
  } cases[] = {{0, {10, 0, 0}, false}, {0, {10.1f, 0, 0}, true}, {1, {0, 50, 0}, false}, {1, {-11, 0, 0}, true}};
  for (const auto& c : cases) {
    Field field;
    field.one<GlobalData>().MapHeightLimit = c.height;
    const Entity monster = field.monster(c.from);
    field.of<MonsterTarget>(monster) = {true, vec3(0)};
    field.world.put(monster, MonsterTeleportData{{ESpawnShape::Ellipse, 4, 4, 0, 10}});
    field.frame<MonsterTeleportSystem>();
    if (c.back) {
      EXPECT_NEAR(glm::length(field.place(monster)), 3.4f, 0.001f);
    } else {
      EXPECT_EQ(field.place(monster), c.from);
    }
  }
}

} // namespace
