/*
 * Builds spawn points as plain values and turns them into entities. A caller gets a point from
 * makeSpawnPoint or makeFencePoint, adds what its mode needs, picks monster ids with
 * pickNormalPool and selectMonsterIds, and passes both to addSpawnPoint. Only that last call
 * creates anything in the world, so a point can be changed freely until then.
 */
#include "game/combat/monsters/spawn_points.h"

#include "engine/base/log.h"
#include "game/combat/monsters/spawn_tables.h"
#include "game/combat/world/config.h"
#include "game/combat/world/singletons.h"

namespace Combat {

SpawnArea spawnAreaAt(World& world, float distance) {
  const GlobalData& data = *world.singleton<GlobalData>();
  const bool hasWidthLimit = data.MapWidthLimit > 0, hasHeightLimit = data.MapHeightLimit > 0;
  // A limit of 0 or less means that the map is open in that direction. With distance 10, chunk
  // size 20 and a height limit of 2, the numbers are 20, 40, 0 and 11. A map with both limits or
  // neither gets the ellipse.
  if (hasHeightLimit && !hasWidthLimit)
    return {ESpawnShape::Horiz, 2 * distance, data.MapChunkSize * static_cast<float>(data.MapHeightLimit), 0,
            distance + 1};
  if (hasWidthLimit && !hasHeightLimit)
    return {ESpawnShape::Vert, data.MapChunkSize * static_cast<float>(data.MapWidthLimit), 2 * distance, 0,
            distance + 1};
  return {ESpawnShape::Ellipse, distance, distance, 0, distance + 4};
}

SpawnMonsterPoint makeSingleMonsterPoint(World& world, float distance) {
  SpawnMonsterPoint point{spawnAreaAt(world, distance), 1, 100, 0};
  point.Area.RandomRange = 0.5f;
  return point;
}

std::vector<int> pickNormalPool(World& world, const TimelineTable& row) {
  // The forced pool wins over the row's random pools, and those win over the battle's PoolId. No
  // random number is drawn when the pool is forced.
  if (!row.ForcePool.empty()) return row.ForcePool;
  int poolId = world.singleton<GlobalData>()->PoolId;
  if (const auto& poolIds = row.RandomNormalPool; !poolIds.empty())
    poolId = poolIds[world.singleton<RandomSeeds>()->index(static_cast<uint32_t>(poolIds.size()))];
  return CacheHelper::GetMonsterPool(world, poolId, ESpawnPoolType::normal);
}

std::vector<int> selectMonsterIds(const std::vector<int>& indices, const std::vector<int>& pool) {
  if (indices.empty()) return pool;
  if (pool.empty()) {
    log(Log::Error, "monster Id list <= 0??");
    return {};
  }
  std::vector<int> ids;
  // An index outside the pool falls back to the first monster: pool 7, 8, 9 with indices 2, 5, -1
  // gives 9, 7, 7. Repeated ids are kept and make that monster more likely.
  for (const int index : indices)
    ids.push_back(index >= 0 && index < static_cast<int>(pool.size()) ? pool[static_cast<std::size_t>(index)]
                                                                      : pool[0]);
  return ids;
}

SpawnMonsterProperties makeSpawnPoint(World& world, int id, ESpawnMode mode, ESpawnTemplate spawnTemplate,
                                      float startTime, float hp, float waveHp, const SpawnParamConfig& dropParams) {
  SpawnMonsterProperties point;
  point.Id = id;
  point.Hp = hp;
  point.WaveHp = waveHp;
  point.ExpDropProb = dropParams.exp;
  // A chance of 0.25 with factor 1 gives 4. A chance of 0 keeps the plain factor, which avoids
  // dividing by zero.
  point.ExpFactor = dropParams.exp > 0 ? 1 / dropParams.exp * dropParams.expFactor : dropParams.expFactor;
  point.GoldDropProb = dropParams.gold;
  point.GoldFactor = dropParams.gold > 0 ? 1 / dropParams.gold * dropParams.goldFactor : dropParams.goldFactor;
  point.AtkValue = {world.singleton<GlobalData>()->MonsterProps.BaseAtk, 0, ETeamId::Monster};
  point.Mode = mode;
  point.Template = spawnTemplate;
  point.StartTime = startTime;
  return point;
}

SpawnMonsterProperties makeFencePoint(int id, float startTime, int bossPointId) {
  SpawnMonsterProperties point;
  point.Id = id;
  point.Hp = 1000000;
  point.AtkValue = {1, 0, ETeamId::Monster};
  point.Mode = ESpawnMode::Formation;
  // The offset puts the fence's centre halfway between the hero and the place of boss number 1.
  // SpawnMonsterDestroySystem passes on only ended points with ids above 0 and below
  // kFirstDensityPointId, so bossPointId must lie in that range.
  point.FormationData = {ESpawnShape::Rectangle, 1,    18, 18, 600, kFenceMonsterId + 1, bossPointId,
                         kBossOffset * 0.5f,     false};
  point.CreatureType = ECreatureType::Fence;
  point.StartTime = startTime;
  return point;
}

void addSpawnPoint(World& world, const SpawnMonsterProperties& point, const std::vector<int>& monsterIds) {
  const Entity entity = world.initEnd.create(world.singleton<GlobalTemplates>()->Empty);
  world.initEnd.put(entity, point);
  List<SpawnMonsterId> ids;
  for (const int id : monsterIds) ids.push({id});
  world.initEnd.put(entity, std::move(ids));
}

} // namespace Combat
