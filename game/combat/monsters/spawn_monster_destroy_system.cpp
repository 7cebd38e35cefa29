// Counts the deaths of each spawn point's monsters. A spawn point ends when all of its monsters have appeared and died.
// Then the monsters that depend on it die, too, such as the fence around a boss's arena.
#include "engine/base/frame_memory.h"
#include "game/combat/monsters/monsters.h"
#include "game/combat/monsters/systems.h"
#include "game/combat/world/battle.h"

#include <algorithm>

namespace Combat {
namespace {

void killDependants(World& world, const FrameList<int>& endedPoints) {
  world.each<MonsterDestroyBySpawnPointId, CreatureProperties, Not<EnterDieTag>>(
      [&](Entity monster, const MonsterDestroyBySpawnPointId& dependency, const CreatureProperties& creature) {
        if (creature.InDead || std::ranges::count(endedPoints, dependency.Value) == 0) return;
        world.initEnd.setEnabled<MonsterDestroyBySpawnPointId>(monster, false);
        world.initEnd.put(monster, EnterDieTag{.BanDrop = true});
      });
}

} // namespace

void SpawnMonsterDestroySystem::run(World& world) {
  List<MonsterDieEvent>& deaths = *world.singleton<List<MonsterDieEvent>>();
  if (deaths.empty()) return;
  FrameList<int> endedPoints;
  world.each<SpawnMonsterProperties>([&](Entity entity, SpawnMonsterProperties& point) {
    const auto deathCount = static_cast<int>(std::ranges::count(deaths, point.Id, &MonsterDieEvent::SpawnPointId));
    point.AliveCount = std::max(point.AliveCount - deathCount, 0);
    if (deathCount == 0 || point.AliveCount > 0 || !point.RefreshFinished) return;
    if (point.Id > 0 && point.Id < kFirstDensityPointId) endedPoints.push(point.Id);
    RequestDestroy(world, entity);
  });
  deaths.clear();
  if (!endedPoints.empty()) killDependants(world, endedPoints);
}

} // namespace Combat
