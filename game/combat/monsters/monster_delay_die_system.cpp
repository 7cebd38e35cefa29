// Kills monsters whose limited lifetime is over. They drop nothing.
#include "game/combat/monsters/monsters.h"
#include "game/combat/monsters/systems.h"
#include "game/combat/world/battle.h"

namespace Combat {

// Adds the frame time to each living monster's lifetime and, once DelayTime is reached, puts an
// EnterDieTag on it, which MonsterDeadSystem turns into a death.
void MonsterDelayDieSystem::run(World& world) {
  const float dt = FrameDelta(world);
  // Monsters already asked to die are left out, so their request is not overwritten.
  world.each<MonsterDelayDestroy, CreatureProperties, Not<EnterDieTag>>(
      [&](Entity monster, MonsterDelayDestroy& lifetime, const CreatureProperties& creature) {
        if (creature.InDead) return;
        lifetime.Timer += dt;
        if (lifetime.Timer < lifetime.DelayTime) return;
        world.frameEnd.setEnabled<MonsterDelayDestroy>(monster, false);
        world.frameEnd.put(monster, EnterDieTag{.BanDrop = true});
      });
}

} // namespace Combat
