/*
 * Checks how a mission's tables become monsters: the timeline and templates turn into spawn
 * points, these create monsters as mission time passes, and formations and the density system add
 * more. The Mission fixture fills the tables in its constructor. A test changes them before it
 * calls createSpawnPoints, which reads them in a single frame. After that, spawnUntil advances the
 * mission clock, and kill reports deaths to the spawn points.
 */
#include "game/combat/monsters/formations.h"
#include "game/combat/monsters/spawn_points.h"
#include "game/combat/monsters/spawn_tables.h"
#include "game/combat/monsters/systems.h"
#include "tests/game/combat/monsters/monster_fixture.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <map>

using namespace Combat;

namespace {

constexpr int kPoolId = 7;

// A mission whose timeline has rows at 0, 60 and 120 seconds. Its spawn pool contains only monster 1.
struct Mission : MonsterFixture {
  // The lists already exist, because the MonsterFixture constructor has run. An exp of 0.5 in the
  // template rows means that half of the monsters drop experience. The pool's slots all get
  // monster 1, so it doesn't matter which one is picked. The timeline adds up to 3 * 30 = 90
  // monsters.
  Mission() {
    auto& cache = config();
    for (const int id : {1, 2, 501, 502})
      cache.MonsterConfig.add(
          {.Id = id, .Scale = 1, .Move = {EMonsterMoveMode::Direct, 1}, .HpFac = 1, .AtkFac = 1, .ResId = kResource});
    for (int spawnTemplate = 0; spawnTemplate < 15; ++spawnTemplate)
      cache.SpawnParamConfig.add({.id = ESpawnTemplate(spawnTemplate), .exp = 0.5f, .expFactor = 1, .dist = 10});
    SpawnPoolConfig pool{.id = kPoolId};
    for (auto& ids : pool.MonsterIds) ids = {1};
    list<SpawnPoolConfig>().push(pool);
    for (int i = 0; i < 3; ++i)
      list<TimelineTable>().push({.Id = i + 1, .Sec = 60.0f * i, .Exp = 100.0f * i, .Count = 30, .Hp = 2});
    world.put(GlobalEntity(world), SpawnDensity{});
    singleton<GlobalData>().PoolId = kPoolId;
    singleton<GlobalData>().MissionId = 3;
    singleton<DynamicExpData>().TotalExp = 1000;
  }

  // Lets a test leave out HpFac and Wave. HpFac is overwritten, while Wave is raised to at least 1
  // and keeps larger values.
  void addTemplate(SpawnTemplateConfig row) {
    row.HpFac = 1;
    row.Wave = std::max(row.Wave, 1);
    list<SpawnTemplateConfig>().push(row);
  }
  // Timer and FrameCount start well advanced, so the system builds the spawn points in this single
  // frame. The playback at the end of runFrame makes them visible to the caller.
  void createSpawnPoints(float second = 0) {
    singleton<GlobalTime>().MissionTime = second;
    world.put(GlobalEntity(world), SpawnTimelineInitTag{.Timer = 9, .FrameCount = 99});
    runFrame<SpawnTimelineInitSystem>();
  }
  // The pointers lead to the live components, so a test can change a point through them. Collect
  // them again after running frames, because points can be added and removed.
  std::vector<SpawnMonsterProperties*> spawnPoints() {
    std::vector<SpawnMonsterProperties*> all;
    world.each<SpawnMonsterProperties>([&](SpawnMonsterProperties& point) { all.push_back(&point); });
    return all;
  }
  // Leaves out battle notices, which would otherwise be counted together with the spawn points
  // they announce. The overload above includes them.
  std::vector<SpawnMonsterProperties*> spawnPoints(ESpawnTemplate spawnTemplate) {
    auto all = spawnPoints();
    std::erase_if(
        all, [&](auto* point) { return point->Template != spawnTemplate || point->Mode == ESpawnMode::BattleNotice; });
    return all;
  }
  std::vector<Entity> monsters() {
    std::vector<Entity> all;
    world.each<MonsterProperties>([&](Entity monster, MonsterProperties&) { all.push_back(monster); });
    return all;
  }
  // The event comes first, because the spawn point's id is read from the monster and can't be read
  // once it is destroyed.
  void kill(Entity monster) {
    list<MonsterDieEvent>().push({component<MonsterProperties>(monster).SpawnPointId});
    world.destroy(monster);
  }
  // Runs the spawn points in frames of 0.125 s until the given mission second.
  void spawnUntil(float second) {
    // The loop variable refers to MissionTime itself, so the systems see the clock advance. No
    // frame runs at the given second: from 0 to 2 there are 16 frames, the last at 1.875. If the
    // clock is already there, nothing runs.
    for (float& now = singleton<GlobalTime>().MissionTime; now < second; now += 0.125f)
      runFrame<SpawnMonsterSystem, SpawnMonsterDestroySystem, EntityDestroySystem>(0.125f);
  }
};

// ---- Spawn tables

TEST(MissionSpawnTables, WantedExperienceIsInterpolated) {
  Mission mission;
  // Second 30 is halfway between the rows at 0 and 60, hence 50. After the last row the value
  // stays at its 200.
  const struct {
    int second;
    float exp;
  } cases[] = {{0, 0}, {30, 50}, {60, 100}, {90, 150}, {999, 200}};
  for (const auto& c : cases) EXPECT_FLOAT_EQ(CacheHelper::GetWantExp(mission.world, c.second), c.exp) << c.second;
  auto& rows = mission.list<TimelineTable>();
  rows.removeAt(0); // even if the first row starts later, the curve starts at 0
  EXPECT_FLOAT_EQ(CacheHelper::GetWantExp(mission.world, 30), 50);
  rows.clear();
  EXPECT_FLOAT_EQ(CacheHelper::GetWantExp(mission.world, 30), 0);
}

// ---- Spawn timeline

TEST(SpawnTimeline, CreatesOneStreamPerRow) {
  Mission mission;
  mission.createSpawnPoints(0.5f);
  const auto streams = mission.spawnPoints(ESpawnTemplate::Normal);
  ASSERT_EQ(streams.size(), 3u);
  // The first stream has to fit into what is left before the next row: 60 - 0.5 = 59.5 s. The
  // second gets the full gap of 60 s, and the last row, which has no successor, gets 20 s.
  const float starts[] = {0, 60, 120}, seconds[] = {59.5f, 60, 20};
  for (int i = 0; i < 3; ++i) {
    EXPECT_FLOAT_EQ(streams[i]->StartTime, starts[i]);
    EXPECT_FLOAT_EQ(streams[i]->LinearData.TotalSec, seconds[i]);
    EXPECT_EQ(streams[i]->LinearData.WaveCount, 30);
  }
  // The experience is shared by 90 monsters. Only half of them drop any, so each of these drops twice the average.
  EXPECT_FLOAT_EQ(mission.singleton<DynamicExpData>().AvgExp, 1000 / 90.0f);
  EXPECT_FLOAT_EQ(streams[0]->ExpFactor, 2);
  EXPECT_FLOAT_EQ(mission.singleton<DynamicGoldData>().AvgGold, 0);
}

// The buff adds 2 to the template's one boss, so three appear, but they must not bring three
// warnings and three walls. The wall depends on the first boss, which starts at 61, one second
// after its row.
TEST(SpawnTimeline, BossesShareOneNoticeAndWall) {
  Mission mission;
  mission.addTemplate({.id = 9, .API = ESpawnTemplate::Boss});
  mission.list<TimelineTable>()[1].DefaultTemplate = {9};
  mission.world.append(mission.hero, BuffData{.BuffType = BuffType::MissionBuff_BossCount, .AddFactor = 2});
  mission.createSpawnPoints();
  const auto bosses = mission.spawnPoints(ESpawnTemplate::Boss);
  ASSERT_EQ(bosses.size(), 3u);
  for (int i = 0; i < 3; ++i) EXPECT_EQ(bosses[i]->BossIdx, i + 1);
  EXPECT_FLOAT_EQ(bosses[0]->StartTime, 61);
  int notices = 0, walls = 0;
  for (const auto* point : mission.spawnPoints()) {
    notices += point->NoticeId == EBattleNotice::Boss;
    if (point->CreatureType != ECreatureType::Fence) continue;
    ++walls;
    EXPECT_EQ(point->FormationData.DependSpawnId, bosses[0]->Id);
  }
  EXPECT_EQ(notices, 1);
  EXPECT_EQ(walls, 1);
}

// If the battle's first frame comes late, the spawn templates that were due before it must not be skipped.
TEST(SpawnTimeline, SlowStartKeepsFirstTemplates) {
  Mission mission;
  mission.addTemplate({.id = 9, .API = ESpawnTemplate::Box, .Count = 2});
  mission.list<TimelineTable>()[0].DefaultTemplate = {9};
  mission.createSpawnPoints(1.5f);
  EXPECT_EQ(mission.spawnPoints(ESpawnTemplate::Box).size(), 2u);
}

// The mission's buffs can change the timeline, but a paused battle doesn't add them to the hero. So the timeline has to
// wait for the end of the pause.
TEST(SpawnTimeline, WaitsDuringPause) {
  Mission mission;
  mission.world.put(GlobalEntity(mission.world), SpawnTimelineInitTag{});
  mission.singleton<GlobalTime>().InPause = true;
  mission.runSeconds(2);
  EXPECT_TRUE(mission.spawnPoints().empty());
  mission.singleton<GlobalTime>().InPause = false;
  mission.runSeconds(1);
  EXPECT_FALSE(mission.spawnPoints().empty());
}

// If a boss was due before the fight was saved, but was neither alive nor killed by then, the resumed fight has to
// spawn it again. Otherwise the mission could not be won.
TEST(SpawnTimeline, ResumeRestoresUnmetBosses) {
  // wave_all puts a boss into each of the three rows, at 1, 61 and 121 s. Two are due by 62 s, so
  // restored is 2 - killed - savedAlive. The boss still to come adds the 1 in the check.
  const struct { int killed, savedAlive, restored; } cases[] = {{0, 0, 2}, {1, 0, 1}, {0, 1, 1}, {1, 1, 0}};
  for (const auto& c : cases) {
    Mission mission;
    mission.addTemplate({.id = 9, .API = ESpawnTemplate::Boss});
    mission.config().MissionTemplateConfig.add({.id = 5, .wave_all = 9});
    mission.singleton<GlobalData>().TemplateId = 5;
    mission.singleton<GlobalData>().IsResume = true;
    mission.singleton<GlobalData>().KillBoss = c.killed;
    if (c.savedAlive > 0) mission.list<StartMonsters>().push({2, ECreatureType::Boss, c.savedAlive, 1});
    mission.createSpawnPoints(62); // the bosses due at 1 s and 61 s are in the past, the third one is still to come
    EXPECT_EQ(mission.spawnPoints(ESpawnTemplate::Boss).size(), c.restored + 1u) << c.killed << ' ' << c.savedAlive;
  }
}

TEST(SpawnTimeline, ResumeRestoresRemainingWavesAndMonsters) {
  Mission mission;
  mission.singleton<GlobalData>().IsResume = true;
  mission.singleton<GlobalData>().TemplateId = 5;
  // The second row's templates started 39 s before the fight was saved. A crate (Box) is restored however old it is,
  // but a rush only if it started at most 25 s before.
  mission.addTemplate({.id = 9, .API = ESpawnTemplate::Box, .Count = 1});
  mission.addTemplate({.id = 10, .API = ESpawnTemplate::Rush, .Count = 5});
  mission.config().MissionTemplateConfig.add({.id = 5, .wave2 = 9, .wave3 = 10});
  // This gives the second row a rush that is too old at 39 s, beside the rush of the third row,
  // which is still to come.
  mission.list<TimelineTable>()[1].DefaultTemplate = {10};
  mission.list<StartMonsters>().push({2, ECreatureType::Small, 40, 1.5f});
  mission.createSpawnPoints(100);
  EXPECT_EQ(mission.spawnPoints(ESpawnTemplate::Box).size(), 1u);
  EXPECT_EQ(mission.spawnPoints(ESpawnTemplate::Rush).size(), 1u) << "only that of the third row";
  const auto normal = mission.spawnPoints(ESpawnTemplate::Normal);
  ASSERT_EQ(normal.size(), 42u) << "two streams and forty saved monsters";
  // The first row's stream ended at 60 s and is gone. The second runs from 60 to 120 s with 30
  // waves, one in 2 s, so at 100 s it has 20 s and 10 waves left.
  EXPECT_FLOAT_EQ(normal[0]->LinearData.TotalSec, 20);
  EXPECT_EQ(normal[0]->LinearData.WaveCount, 10);
  mission.spawnUntil(102);
  EXPECT_GE(mission.monsters().size(), 40u);
}

TEST(SpawnTimeline, RandomTemplatesSpendTheBudget) {
  // A crate template's Count equals its Score, so the number of crates shows how much of the
  // budget of 5 was spent. 3 + 2 uses it up, while 3 + 3 and 9 are too much. The template for
  // mission 4 mustn't be drawn, since the fixture sets mission 3.
  std::map<int, int> runsByBoxCount;
  for (uint32_t seed = 1; seed <= 40; ++seed) {
    Mission mission;
    static_cast<Random&>(mission.singleton<RandomSeeds>()) = Random::seeded(seed);
    for (const int score : {3, 3, 2, 9, 0})
      mission.addTemplate(
          {.id = score, .Score = score, .API = ESpawnTemplate::Box, .Count = score, .AllowMissionId = {3}});
    mission.addTemplate({.id = 99, .Score = 1, .API = ESpawnTemplate::Box, .Count = 1, .AllowMissionId = {4}});
    mission.list<TimelineTable>()[0].Score = 5;
    mission.createSpawnPoints();
    ++runsByBoxCount[static_cast<int>(mission.spawnPoints(ESpawnTemplate::Box).size())];
  }
  EXPECT_EQ(runsByBoxCount, (std::map<int, int>{{5, 40}})) << "always a three and a two";
}

// ---- Spawn points

TEST(SpawnPoints, StreamSpawnsOneMonsterPerWave) {
  Mission mission;
  // The point starts at 2 s, and 10 waves in 30 s make one every 3 s. Those at 2, 5 and 8 s are
  // the three monsters expected by 10 s.
  SpawnMonsterProperties point =
      makeSpawnPoint(mission.world, 1, ESpawnMode::Linear, ESpawnTemplate::Normal, 2, 1, 1, {});
  point.LinearData = {.Area = {ESpawnShape::Ellipse, 10, 10, 0, 14}, .TotalSec = 30, .WaveCount = 10, .StartCount = 1};
  addSpawnPoint(mission.world, point, {1});
  mission.world.playBack(mission.world.initEnd);
  mission.spawnUntil(2);
  EXPECT_EQ(mission.monsters().size(), 0u);
  mission.spawnUntil(10);
  EXPECT_EQ(mission.monsters().size(), 3u);
  for (const Entity monster : mission.monsters()) {
    EXPECT_NEAR(glm::length(mission.component<MonsterProperties>(monster).BornPos), 10, 0.001f);
    EXPECT_FLOAT_EQ(mission.component<MonsterTeleportData>(monster).Area.OverDist, 14);
  }
  // Spawn points that create monsters continuously wait while a boss is alive.
  mission.singleton<GlobalData>().TimePauseBoss = true;
  mission.singleton<GlobalData>().CurrBossCount = 1;
  mission.spawnUntil(20);
  EXPECT_EQ(mission.monsters().size(), 3u);
  // The pause delays the waves without cancelling them: eight more follow once the boss is gone,
  // 11 in all.
  mission.singleton<GlobalData>().CurrBossCount = 0;
  mission.spawnUntil(60);
  EXPECT_EQ(mission.monsters().size(), 11u);

  for (const Entity monster : mission.monsters()) mission.kill(monster);
  mission.spawnUntil(61);
  EXPECT_TRUE(mission.spawnPoints().empty());
}

// A boss appears after a warning, inside a ring of wall monsters. They die with the boss, even if it dies immediately.
TEST(SpawnPoints, ArenaWallDiesWithBoss) {
  Mission mission;
  mission.addTemplate({.id = 9, .API = ESpawnTemplate::Boss});
  mission.list<TimelineTable>().clear();
  // This row has no Count, so no stream adds ordinary monsters and the 76 counted below are the
  // wall alone.
  mission.list<TimelineTable>().push({.Id = 1, .Sec = 0, .Hp = 1, .DefaultTemplate = {9}});
  mission.createSpawnPoints();
  mission.spawnUntil(1.5f);
  ASSERT_EQ(mission.list<EffectCreateBuffer>()[0].ResourceId, 35);
  EXPECT_EQ(mission.monsters().size(), 76u) << "the wall";
  Entity boss;
  // Advances one frame at a time to catch the boss as soon as it appears. The limit of 9 s ends
  // the loop if none comes, and the assertion below then fails.
  while (!boss && mission.singleton<GlobalTime>().MissionTime < 9) {
    mission.spawnUntil(mission.singleton<GlobalTime>().MissionTime + 0.125f);
    for (const Entity monster : mission.monsters())
      if (mission.component<CreatureProperties>(monster).Type == ECreatureType::Boss) boss = monster;
  }
  ASSERT_TRUE(boss);
  EXPECT_EQ(mission.position(boss), vec3(0, 5, 0));
  mission.kill(boss);
  mission.runFrame<SpawnMonsterDestroySystem>();
  for (const Entity monster : mission.monsters()) EXPECT_TRUE(mission.world.isEnabled<EnterDieTag>(monster));
}

// A spawn point that has no monsters to create ends, and the monsters that are bound to it die.
TEST(SpawnPoints, PointWithoutMonstersEnds) {
  // One list is empty, the other names a monster that the fixture doesn't add to the config. Both
  // PointData and LinearData are filled in, so the same setup serves the three modes.
  for (const std::vector<int>& ids : {std::vector<int>{}, std::vector<int>{999}})
    for (const ESpawnMode mode : {ESpawnMode::RandomPoint, ESpawnMode::Linear, ESpawnMode::RandomPointGroup}) {
      Mission mission;
      SpawnMonsterProperties point = makeSpawnPoint(mission.world, 1, mode, ESpawnTemplate::Boss, 0, 1, 1, {});
      point.PointData = makeSingleMonsterPoint(mission.world, 10);
      point.LinearData = {.TotalSec = 1, .WaveCount = 1, .StartCount = 1};
      addSpawnPoint(mission.world, point, ids);
      mission.world.playBack(mission.world.initEnd);
      const Entity dependentMonster = mission.addMonster({});
      mission.world.put(dependentMonster, MonsterDestroyBySpawnPointId{1});
      mission.spawnUntil(3);
      EXPECT_TRUE(mission.spawnPoints().empty());
      if (mode != ESpawnMode::RandomPointGroup) {
        EXPECT_TRUE(mission.world.isEnabled<EnterDieTag>(dependentMonster));
      }
    }
}

// Ring n has a radius of 0.5 * n and takes 6 * n monsters around the one in the middle. Of 20
// monsters, 20 - 1 - 6 - 12 = 1 is left for the third ring.
TEST(SpawnPoints, GroupFillsRingsAroundItsCentre) {
  Mission mission;
  SpawnMonsterProperties point =
      makeSpawnPoint(mission.world, 1, ESpawnMode::RandomPointGroup, ESpawnTemplate::Group, 0, 1, 1, {});
  point.PointData = {.Area = {ESpawnShape::Ellipse, 10, 10}, .TotalCount = 20, .DistInterval = 0.5f};
  addSpawnPoint(mission.world, point, {1});
  mission.world.playBack(mission.world.initEnd);
  mission.spawnUntil(1);
  const auto bornAt = [&](Entity monster) { return mission.component<MonsterProperties>(monster).BornPos; };
  const vec3 centre = bornAt(mission.monsters()[0]);
  int rings[4]{};
  // Adding 0.5 before the cast rounds to the nearest ring. The array ends at ring 3, which is
  // enough for up to 1 + 6 + 12 + 18 = 37 monsters.
  for (const Entity monster : mission.monsters())
    ++rings[static_cast<int>(glm::distance(bornAt(monster), centre) / 0.5f + 0.5f)];
  EXPECT_EQ(rings[0], 1);
  EXPECT_EQ(rings[1], 6);
  EXPECT_EQ(rings[2], 12);
  EXPECT_EQ(rings[3], 1);
}

// ---- Formations

TEST(Formations, MemberCountFollowsShapeAndSpacing) {
  // An ellipse's spacing is an angle in degrees: 360 / 10 = 36. With 7 it is 51.4, for which 52
  // are created but 51 computed, so the two counts can differ. Zero, negative and infinite
  // spacings create none. Tiny ones stop at 1000 for the oval and 4000 for the rectangle, while
  // the computed count goes on to 360000.
  const float inf = std::numeric_limits<float>::infinity();
  const struct {
    ESpawnShape shape;
    float spacing;
    std::size_t createdCount;
    int computedCount; // expected result of GetFormationMonsterCount, 0: not checked
  } cases[] = {{ESpawnShape::Ellipse, 10, 36, 36},      {ESpawnShape::Ellipse, 7, 52, 51},
               {ESpawnShape::Rectangle, 1, 76, 72},     {ESpawnShape::Ellipse, 0, 0, 0},
               {ESpawnShape::Ellipse, -3, 0, 0},        {ESpawnShape::Rectangle, 0, 0, 0},
               {ESpawnShape::Rectangle, inf, 0, 0},     {ESpawnShape::Ellipse, 0.001f, 1000, 360000},
               {ESpawnShape::Rectangle, 1e-9f, 4000, 0}};
  for (const auto& c : cases) {
    Mission mission;
    const SpawnMonsterFormation formation{.Shape = c.shape, .SplitInterval = c.spacing, .Width = 18, .Height = 18};
    if (c.shape == ESpawnShape::Ellipse)
      CreatureHelper::SpawnFormationOval(mission.world, 1, {}, 1, {}, vec3(0), formation);
    else CreatureHelper::SpawnFormationRect(mission.world, 1, {}, 1, {}, vec3(0), formation, true, true);
    mission.world.playBack(mission.world.initEnd);
    EXPECT_EQ(mission.monsters().size(), c.createdCount) << c.spacing;
    if (c.computedCount) {
      EXPECT_NEAR(CreatureHelper::GetFormationMonsterCount(c.shape, c.spacing, 18, 18), c.computedCount,
                  c.computedCount / 1e5);
    }
  }
}

// The centre's x of 50 lies outside the map, yet positions must stay within 12 of x = 0. Along y
// they are exactly 10 above or below the centre. The positions are random, hence the hundred
// draws.
TEST(Formations, CorridorKeepsMonstersOnMap) {
  Mission mission;
  mission.singleton<GlobalData>().MapWidthLimit = 2;
  mission.singleton<GlobalData>().MapChunkSize = 12;
  const SpawnArea area = spawnAreaAt(mission.world, 10);
  for (int i = 0; i < 100; ++i) {
    const vec3 position = CreatureHelper::GetRandomShapePosition(mission.world, area, {50, 3, 0});
    EXPECT_LE(std::abs(position.x), 12);
    EXPECT_EQ(std::abs(position.y - 3), 10);
  }
}

// ---- Monster density

TEST(MonsterDensity, AddsMissingMonstersOncePerSecond) {
  Mission mission;
  mission.singleton<GlobalTime>().DynamicSpawnStartTime = 30;
  // Sets the clock directly and runs nothing but the density system, so spawn points neither
  // create monsters nor disappear. The returned number therefore includes the points of earlier
  // calls.
  auto pointCountAt = [&](float second) {
    mission.singleton<GlobalTime>().MissionTime = second;
    mission.runFrame<SpawnDynamicSystem>();
    return mission.spawnPoints().size();
  };
  EXPECT_EQ(pointCountAt(30), 0u);
  // The timeline wants 30 monsters in 60 s, so 3 are missing after 6 s. The system adds twice the missing number.
  EXPECT_EQ(pointCountAt(36), 6u);
  EXPECT_EQ(pointCountAt(36.5f), 6u) << "once a second";
  EXPECT_EQ(pointCountAt(48), 6u) << "monsters already on their way count";
  // Pretends that all added monsters have appeared and died.
  for (SpawnMonsterProperties* point : mission.spawnPoints()) point->ReadyCount = 0;
  EXPECT_EQ(pointCountAt(54), 15u);
  std::vector<int> ids;
  for (const SpawnMonsterProperties* point : mission.spawnPoints()) ids.push_back(point->Id);
  // adjacent_find detects duplicates just between neighbours, so the ids must be sorted; ids[0] is
  // then the smallest, and the check on it covers them all.
  std::ranges::sort(ids);
  EXPECT_EQ(std::ranges::adjacent_find(ids), ids.end());
  EXPECT_GT(ids[0], 999999);

  mission.singleton<GlobalData>().Type = EChallengeType::Gold;
  // No monsters are on their way now, and 59 is more than a second after 54, so the unchanged
  // count shows that this challenge type adds none.
  for (SpawnMonsterProperties* point : mission.spawnPoints()) point->ReadyCount = 0;
  EXPECT_EQ(pointCountAt(59), 15u);
}

} // namespace
