// Books every death on the spawn point that the monster came from. Points that have nobody alive and nobody to come
// end, and what depends on them dies with them: a boss's arena wall.
#include "engine/base/temp.h"
#include "game/combat/monsters/monsters.h"
#include "game/combat/monsters/systems.h"
#include "game/combat/world/battle.h"
#include "game/combat/world/creature_helper.h"

#include <algorithm>

namespace Combat {
namespace {

// True when somebody of this point has died.
bool bookDeaths(SpawnMonsterProperties& point, const List<MonsterDieEvent>& deaths) {
  bool any = false;
  for (const MonsterDieEvent& death : deaths) {
    if (death.SpawnPointId != point.Id) continue;
    any = true;
    point.AliveCount = std::max(point.AliveCount - 1, 0);
    if (CreatureHelper::IsDynamicMonster(death.CollisionType))
      point.DynamicAliveCount = std::max(point.DynamicAliveCount - 1, 0);
  }
  return any;
}

void killDependants(World& world, const Temp<int>& endedPoints) {
  world.each<MonsterDestroyBySpawnPointId, CreatureProperties, Not<EnterDieTag>>(
      [&](Entity monster, const MonsterDestroyBySpawnPointId& depends, const CreatureProperties& creature) {
        if (creature.InDead || std::ranges::count(endedPoints, depends.Value) == 0) return;
        world.initEnd.set<MonsterDestroyBySpawnPointId>(monster, false);
        world.initEnd.put(monster, EnterDieTag{.BanDrop = true});
      });
}

} // namespace

void SpawnMonsterDestroySystem::run(World& world) {
  List<MonsterDieEvent>& deaths = *world.one<List<MonsterDieEvent>>();
  if (deaths.empty()) return;
  Temp<int> ended;
  world.each<SpawnMonsterProperties>([&](Entity entity, SpawnMonsterProperties& point) {
    if (!bookDeaths(point, deaths) || point.AliveCount > 0 || !point.RefreshFinished) return;
    if (point.Id > 0 && point.Id < kDensityPoint) ended.push(point.Id);
    RequestDestroy(world, entity);
  });
  deaths.clear();
  if (!ended.empty()) killDependants(world, ended);
}

} // namespace Combat
