// Once every mission second, compares the number of monsters with the timeline and adds those that are missing.
#include "engine/base/maths.h"
#include "game/combat/monsters/spawn_points.h"
#include "game/combat/monsters/spawn_tables.h"
#include "game/combat/monsters/systems.h"
#include "game/combat/world/config.h"
#include "game/combat/world/singletons.h"

#include <cmath>

namespace Combat {
namespace {

// Drops of the added monsters: no experience, but gold in addition to the battle's planned total.
constexpr SpawnParamConfig kDropParams{ESpawnTemplate::Normal, 0, 0, 0.3f, 0.7f, 0};

// Counts the living monsters of the timeline's ordinary waves, and those that are about to appear.
int countMonsters(World& world, float now) {
  int count = 0;
  world.each<SpawnMonsterProperties>([&](const SpawnMonsterProperties& point) {
    count += point.ReadyCount;
    if (point.StartTime <= now && point.TimelineId >= 1) count += point.AliveCount;
  });
  return count;
}

void addMonsters(World& world, const TimelineTable& row, int count, float now, float goldPerMonster) {
  const std::vector<int> monsterIds = selectMonsterIds(row.MonsterIdIndex, pickNormalPool(world, row));
  const float distance = CacheHelper::GetSpawnParam(world, ESpawnTemplate::Normal).dist;
  int& lastId = world.singleton<SpawnDensity>()->LastPointId;
  for (int i = 1; i <= count; ++i) {
    world.singleton<DynamicGoldData>()->Extra += goldPerMonster;
    SpawnMonsterProperties point = makeSpawnPoint(world, ++lastId, ESpawnMode::RandomPoint, ESpawnTemplate::Normal,
                                                  now + 0.2f * static_cast<float>(i), row.Hp, row.Hp, kDropParams);
    point.PointData = makeSingleMonsterPoint(world, distance);
    point.ReadyCount = 1;
    point.TimelineId = row.Id;
    addSpawnPoint(world, point, monsterIds);
  }
}

} // namespace

void SpawnDynamicSystem::run(World& world) {
  const GlobalData& data = *world.singleton<GlobalData>();
  const GlobalTime& time = *world.singleton<GlobalTime>();
  const float now = time.MissionTime;
  SpawnDensity* density = world.singleton<SpawnDensity>();
  if (!density || data.Type == EChallengeType::Gold || data.Type == EChallengeType::Book ||
      data.Type == EChallengeType::Slime || data.MissionEndStep > 0 || now <= time.DynamicSpawnStartTime ||
      now - density->PrevUpdateTime < 1)
    return;
  density->PrevUpdateTime = now;

  const List<TimelineTable>& rows = *world.singleton<List<TimelineTable>>();
  for (std::size_t i = 1; i < rows.size(); ++i) {
    const TimelineTable &row = rows[i - 1], &next = rows[i];
    if (now < row.Sec || now >= next.Sec) continue;
    // The wanted number of monsters grows during the row, up to the number that the row creates in ten seconds.
    const float seconds = next.Sec - row.Sec, rowCount = static_cast<float>(row.Count);
    const float wantedCount = rowCount / seconds * 10 * ((now - row.Sec) / seconds);
    const int missingCount = toInt(std::ceil(2 * (wantedCount - static_cast<float>(countMonsters(world, now)))));
    if (missingCount >= 1) addMonsters(world, row, missingCount, now, (next.TotalGold - row.TotalGold) / rowCount);
    return;
  }
}

} // namespace Combat
