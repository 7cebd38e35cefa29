#include "game/combat/monsters/spawn_points.h"

#include "engine/base/log.h"
#include "game/combat/monsters/spawn_tables.h"
#include "game/combat/world/config.h"
#include "game/combat/world/singletons.h"

namespace Combat {

SpawnArea spawnAreaAt(World& world, float distance) {
  const GlobalData& data = *world.singleton<GlobalData>();
  const bool narrow = data.MapWidthLimit > 0, low = data.MapHeightLimit > 0;
  if (low && !narrow)
    return {ESpawnShape::Horiz, 2 * distance, data.MapChunkSize * static_cast<float>(data.MapHeightLimit), 0,
            distance + 1};
  if (narrow && !low)
    return {ESpawnShape::Vert, data.MapChunkSize * static_cast<float>(data.MapWidthLimit), 2 * distance, 0,
            distance + 1};
  return {ESpawnShape::Ellipse, distance, distance, 0, distance + 4};
}

SpawnMonsterPoint singleMonsterAt(World& world, float distance) {
  SpawnMonsterPoint point{spawnAreaAt(world, distance), 1, 100, 0};
  point.Area.RandomRange = 0.5f;
  return point;
}

std::vector<int> normalPool(World& world, const TimelineTable& row) {
  if (!row.ForcePool.empty()) return row.ForcePool;
  int pool = world.singleton<GlobalData>()->PoolId;
  if (const auto& choice = row.RandomNormalPool; !choice.empty())
    pool = choice[world.singleton<RandomSeeds>()->index(static_cast<uint32_t>(choice.size()))];
  return CacheHelper::GetMonsterPool(world, pool, ESpawnPoolType::normal);
}

std::vector<int> monsterIdsFor(const std::vector<int>& slots, const std::vector<int>& pool) {
  if (slots.empty()) return pool;
  if (pool.empty()) {
    log(Log::Error, "monster Id list <= 0??");
    return {};
  }
  std::vector<int> ids;
  for (const int slot : slots)
    ids.push_back(slot >= 0 && slot < static_cast<int>(pool.size()) ? pool[static_cast<std::size_t>(slot)] : pool[0]);
  return ids;
}

SpawnMonsterProperties spawnPoint(World& world, int id, ESpawnMode mode, ESpawnTemplate kind, float startTime, float hp,
                                  float waveHp, const SpawnParamConfig& drops) {
  SpawnMonsterProperties point;
  point.Id = id;
  point.Hp = hp;
  point.WaveHp = waveHp;
  point.ExpDropProb = drops.exp;
  point.ExpFactor = drops.exp > 0 ? 1 / drops.exp * drops.expFactor : drops.expFactor;
  point.GoldDropProb = drops.gold;
  point.GoldFactor = drops.gold > 0 ? 1 / drops.gold * drops.goldFactor : drops.goldFactor;
  point.AtkValue = {world.singleton<GlobalData>()->MonsterProps.BaseAtk, 0, ETeamId::Monster};
  point.Mode = mode;
  point.Template = kind;
  point.StartTime = startTime;
  return point;
}

SpawnMonsterProperties fencePoint(int id, float startTime, int bossPointId) {
  SpawnMonsterProperties point;
  point.Id = id;
  point.Hp = 1000000;
  point.AtkValue = {1, 0, ETeamId::Monster};
  point.Mode = ESpawnMode::Formation;
  point.FormationData = {ESpawnShape::Rectangle, 1,    18, 18, 600, kFenceMonster + 1, bossPointId,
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
