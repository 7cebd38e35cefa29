// Tests how a battle is set up from the tables of its mission and scene, and from a saved fight.
#include "engine/base/log.h"
#include "game/combat/monsters/monsters.h"
#include "game/combat/presentation/views.h"
#include "game/combat/world/cache_helper.h"
#include "game/combat/world/templates.h"
#include "game/shell/data_transfer.h"
#include "game/shell/table.h"
#include "game/shell/x_resource.h"
#include "tests/game/combat/arena.h"

#include <gtest/gtest.h>

using namespace Combat;

namespace {

// Runs the real initialisation on small tables written as text. Tables and parameters are global,
// so the constructor fills them and the destructor clears them for the next test.
class BattleSetup : public testing::Test {
protected:
  World world;
  MissionParam& param = DataTransfer::Params;

  BattleSetup() {
    logToConsole(false);
    // Mission 2 has no timeline, and scene 3 below has a chunk size of 0. Both exist to make the
    // set-up fail.
    setTable("Mission", "id\tSpawnTimeline\tPoolId\n1\tFirst\t3\n2\t\t3\n");
    setTable("MonsterSpawn_First", "id\tSec\tLevel\n1\t30\t1\n2\t90\t2\n");
    setTable("Scene", "id\tMapName\tWidthLimit\tHeightLimit\tMapChunkSize\n"
                      "1\tPark\t3\t0\t10\n2\tPark\t2\t4\t10\n3\tPark\t0\t0\t0\n4\tHoles\t3\t3\t10\n");
    setTable("MapList", "id\tMapName\tSide\tProb\n11\tPark\tCenter\t0\n12\tPark\tCenter\t1\n13\tPark\tLeft\t1\n"
                        "14\tPark\tRight\t1\n15\tPark\tUp\t1\n16\tPark\tDown\t1\n17\tHoles\tCenter\t1\n");
    // These tables must be found but may be empty, so they have a header and no rows.
    for (const char* table : {"MonsterSpawn_Pool", "MonsterSpawn_Template"}) setTable(table, "id\n");
    param = {};
    param.MissionId = 1;
    param.SceneId = 1;
    // Creates the cache entity by hand with empty lists, since no table cache is built in these
    // tests.
    const Entity cache = world.create({});
    world.put(cache, CacheProperties{});
    world.put(cache, List<TimelineTable>{});
    world.put(cache, List<SpawnPoolConfig>{});
    world.put(cache, List<SpawnTemplateConfig>{});
    MakeGlobalEntity(world);
  }
  ~BattleSetup() override {
    XResource::ZipTextCache.clear();
    // Parsed tables are kept apart from their text, so both have to be cleared.
    TableDatabase::ClearCache();
    logToConsole(true);
    param = {};
    clearFrameMemory();
  }
  static void setTable(const std::string& table, const std::string& text) {
    // Puts the text where a loaded table file would be, replacing an earlier one of the same name.
    // The three bytes in front are the UTF-8 byte order mark, which the reader has to skip.
    XResource::ZipTextCache["Tables_" + table + ".tab"] = "\xEF\xBB\xBF" + text;
  }
  void runInitialisation(float frameTime = 0.02f) { RunInitialisation(world, frameTime); }
  const GlobalData& data() { return *world.singleton<GlobalData>(); }
  const GlobalTime& time() { return *world.singleton<GlobalTime>(); }
};

TEST_F(BattleSetup, StartsNewMission) {
  param.TotalDropGold = 100;
  param.PlayerProps.GoldFac = 0.5f;
  param.Heroes = {{.HeroId = 601}, {.HeroId = 602}};
  runInitialisation();
  EXPECT_TRUE(world.singleton<GlobalInitialized>());
  EXPECT_FALSE(world.singleton<GlobalInitTag>());
  EXPECT_EQ(data().PoolId, 3);
  // The last row of the timeline is at second 90, which sets the length of the mission.
  EXPECT_EQ(time().TotalTime, 90);
  EXPECT_EQ(time().DynamicSpawnStartTime, 30);
  // The gold factor is a bonus on top: 100 * (1 + 0.5) is 150.
  EXPECT_EQ(world.singleton<DynamicGoldData>()->TotalGold, 150);
  EXPECT_EQ(GetUid(world), 1u);
}

TEST_F(BattleSetup, RestoresSavedFight) {
  param.StartSec = 95;
  param.StartDropExp = -5;
  // One valid monster, one with a type that doesn't exist and one with an absurd count, to show
  // that values from a saved fight are checked and not taken as they are.
  param.StartEnemies = {{7, ECreatureType::Elite, 2, 1}, {8, ECreatureType(99), 1, 1}, {9, {}, 2'000'000'000, 1}};
  param.SceneId = 2;
  runInitialisation();
  EXPECT_EQ(time().Time, 95);
  // The saved time of 95 lies beyond the timeline's 90 seconds. The clock keeps 95, but the
  // mission time is held at 89, 1 second before the end.
  EXPECT_EQ(time().MissionTime, 89);
  EXPECT_EQ(time().DynamicSpawnStartTime, 110);
  EXPECT_EQ(data().StartDropExp, 0);
  const auto& monsters = *world.get<List<StartMonsters>>(GlobalEntity(world));
  ASSERT_EQ(monsters.size(), 2u); // the saved monster of type 99 is dropped, because no such type exists
  // Index 1 is the third saved monster, because the second was dropped. Its count of 2 billion has
  // to be cut down.
  EXPECT_LE(monsters[1].Count, 1000);
}

TEST_F(BattleSetup, FailsWithoutRequiredRows) {
  // In this order: an unknown mission, an unknown scene, a mission without a timeline and a scene
  // without a chunk size.
  const struct { int mission, scene; } cases[] = {{9, 1}, {1, 9}, {2, 1}, {1, 3}};
  for (const auto [mission, scene] : cases) {
    param.MissionId = mission;
    param.SceneId = scene;
    // The tag asks for another set-up, because the world is shared by the cases. The failure mark
    // is dropped at the end of the loop, so that it can't pass for the result of the next case.
    world.put(GlobalEntity(world), GlobalInitTag{});
    runInitialisation();
    EXPECT_TRUE(world.singleton<GlobalInitFailed>()) << mission << ", " << scene;
    EXPECT_FALSE(world.singleton<GlobalInitialized>());
    world.drop<GlobalInitFailed>(GlobalEntity(world));
  }
}

TEST_F(BattleSetup, SeedsRandomFromFirstFrameLength) {
  runInitialisation(0.02f);
  // The seed is the frame length in units of 100 nanoseconds: 0.02 * 10,000,000 is 200,000. The
  // same first frame therefore gives the same random numbers.
  EXPECT_EQ(world.singleton<RandomSeeds>()->state, Random::seeded(200000).state);
}

struct MapPiece {
  int x, y, id;
};

// Returns the id in the table "MapList" for each grid cell of the map for which a view was requested.
std::map<std::pair<int, int>, int> requestedPieces(World& world) {
  std::map<std::pair<int, int>, int> pieces;
  world.each<HybridLinkTag, LocalTransform>([&](HybridLinkTag& view, LocalTransform& transform) {
    if (view.Type != HybridType::Map) return;
    // The chunk size in these scenes is 10, so dividing by it turns a position into a cell.
    const vec3 at = transform.position / 10.0f;
    // emplace() refuses a cell that is already taken, which reveals two pieces placed on the same
    // spot.
    const bool isNew = pieces.emplace(std::pair(int(at.x), int(at.y)), view.Id).second;
    EXPECT_TRUE(isNew);
  });
  return pieces;
}

TEST_F(BattleSetup, PlacesWallsBeyondMapLimits) {
  param.SceneId = 2; // the map is 2 cells wide and 4 cells high
  runInitialisation();
  runInitialisation();
  const auto pieces = requestedPieces(world);
  // 121 is 11 * 11: the cells from -5 to 5 in both directions.
  EXPECT_EQ(pieces.size(), 121u);
  // The corners show the order of the rules: (2, 3) is beyond the right and the upper limit and
  // gets the upper piece, and (-1, -2) gets the lower one. The centre is 12, because piece 11 has
  // a probability of 0.
  for (const auto [x, y, id] : {MapPiece{0, 0, 12}, {1, -1, 12}, {-1, 0, 13}, {2, 0, 14}, {2, 3, 15}, {-1, -2, 16}})
    EXPECT_EQ(pieces.at({x, y}), id) << x << ", " << y;
}

TEST_F(BattleSetup, ExtendsMapAroundHero) {
  runInitialisation();
  runInitialisation();
  Prototype prototype;
  prototype.put(LocalTransform{{9.9f, 0, 0}});
  prototype.put(LocalPlayerTag{});
  const Entity hero = world.create(prototype);
  // Moves the hero, runs the initialisation and counts the pieces. Pieces from earlier calls stay,
  // so the result depends on the order of the calls and can only grow.
  const auto sizeAt = [&](vec3 position) {
    world.get<LocalTransform>(hero)->position = position;
    world.drop<GlobalInitialized>(GlobalEntity(world)); // stops all systems except the one that extends the map
    runInitialisation();
    return requestedPieces(world).size();
  };
  // The centre cell reaches from -5 up to but not including 5. At 5 the hero enters the next cell
  // and a column is added, while -5 still belongs to the centre and adds nothing.
  EXPECT_EQ(sizeAt({4.9f, 0, 0}), 121u);
  EXPECT_EQ(sizeAt({5, 0, 0}), 132u); // 11 more cells: one column
  EXPECT_EQ(sizeAt({-5, 0, 0}), 132u);
  // Positions that aren't finite must not add pieces or keep the map from returning.
  EXPECT_EQ(sizeAt({INFINITY, 0, 0}), 132u);
  EXPECT_EQ(sizeAt({0, NAN, 0}), 132u);
}

TEST_F(BattleSetup, LeavesHolesWithoutWallPieces) {
  param.SceneId = 4;
  runInitialisation();
  runInitialisation();
  // The map "Holes" has a centre piece but no wall pieces, so of the 121 cells only the 3 * 3
  // inside the limits get a view.
  EXPECT_EQ(requestedPieces(world).size(), 9u);
}

} // namespace
