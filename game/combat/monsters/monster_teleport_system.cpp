// Moves monsters that are too far away back to their target, because the hero can outrun them on an endless map.
#include "engine/ecs/transform.h"
#include "game/combat/monsters/formations.h"
#include "game/combat/monsters/monsters.h"
#include "game/combat/monsters/systems.h"
#include "game/combat/world/singletons.h"

namespace Combat {

void MonsterTeleportSystem::run(World& world) {
  const GlobalData& data = *world.singleton<GlobalData>();
  const bool monstersPaused = world.singleton<GlobalMonsterPause>()->InMonsterPause;
  world.each<MonsterTeleportData, MonsterTarget, CreatureProperties, LocalTransform>(
      [&](const MonsterTeleportData& teleport, const MonsterTarget& target, const CreatureProperties& creature,
          LocalTransform& transform) {
        if ((monstersPaused && !creature.IsSummon) || creature.InDead || creature.InFreeze || !target.HasTarget) return;
        vec3 offset = target.Pos - transform.position;
        // On a corridor map, only the distance along the corridor counts.
        if (data.MapHeightLimit >= 1) offset.y = 0;
        else if (data.MapWidthLimit >= 1) offset.x = 0;
        const float maxDistance = teleport.Area.OverDist;
        if (glm::dot(offset, offset) <= maxDistance * maxDistance) return;
        SpawnArea area = teleport.Area;
        area.Width *= 0.85f;
        area.Height *= 0.85f;
        transform.position = CreatureHelper::GetRandomShapePosition(world, area, target.Pos);
      });
}

} // namespace Combat
