// Starts a monster's reaction to a hit: a red flash, a shake and a squash.
#include "game/combat/actors/states.h"
#include "game/combat/monsters/monsters.h"
#include "game/combat/monsters/systems.h"
#include "game/combat/presentation/views.h"
#include "game/combat/world/singletons.h"

namespace Combat {

void MonsterHitSystem::run(World& world) {
  const GlobalTime& time = *world.singleton<GlobalTime>();
  world.each<EnterHitTag, MonsterHitData, MatBlend, CreatureProperties>(
      [&](Entity monster, EnterHitTag&, MonsterHitData& hit, MatBlend& blend, const CreatureProperties& creature) {
        // Cleared before the checks below, so a hit that causes no reaction is used up and not
        // replayed later.
        world.frameEnd.setEnabled<EnterHitTag>(monster, false);
        if (creature.InDead || world.isEnabled<DisableHitForceTag>(monster)) return;
        // A frozen monster keeps its current blend colour but still shakes and squashes.
        if (!creature.InFreeze) {
          blend.Color = {1, 0, 0, 1};
          blend.Value = 1;
        }
        // The values are set, not added, so a new hit restarts the reaction instead of
        // strengthening it.
        hit.HitOffset = 1;
        hit.HitOffsetDelta = 0.15f;
        hit.HitOffsetTimer = 0;
        hit.HitScaleX = 0.7f;
        hit.HitScaleY = 1.3f;
        hit.HitTime = time.Time;
      });
}

} // namespace Combat
