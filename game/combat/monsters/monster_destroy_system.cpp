// Removes corpses when their death animation has ended, or after a timeout.
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "game/combat/hero/skills/skill_helper.h"
#include "game/combat/monsters/monsters.h"
#include "game/combat/monsters/systems.h"
#include "game/combat/world/battle.h"

namespace Combat {

// Advances the timer of each dead monster that has a MonsterDestroyTag and, once DestroyDelay is
// reached, removes its skills and requests its destruction.
void MonsterDestroySystem::run(World& world) {
  const float dt = FrameDelta(world);
  world.each<MonsterDestroyTag, MonsterProperties, CreatureProperties>([&](Entity monster, MonsterDestroyTag& removal,
                                                                           const MonsterProperties& properties,
                                                                           const CreatureProperties& creature) {
    if (!creature.InDead) return;
    removal.Timer += dt;
    // A delay of 0 passes on the first run; the 2 seconds set by MonsterDeadSystem hold the corpse
    // for that long.
    if (removal.Timer < removal.DestroyDelay) return;
    // A monster with BanDrop has no drops to lose, so it gives no warning.
    if (removal.DestroyDelay > 0 && !properties.BanDrop)
      log(Log::Warning,
          formatText("monster {0} removed before its death animation ended: its drops are lost", properties.Id));
    SkillHelper::RemoveAllSkill(world, monster);
    RequestDestroy(world, monster);
  });
}

} // namespace Combat
