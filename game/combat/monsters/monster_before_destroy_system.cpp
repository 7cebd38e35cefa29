// Creates a monster's drops when its death animation has ended.
#include "engine/ecs/transform.h"
#include "game/combat/monsters/formations.h"
#include "game/combat/monsters/monsters.h"
#include "game/combat/monsters/systems.h"
#include "game/combat/world/battle.h"
#include "game/combat/world/requests.h"

namespace Combat {
namespace {

// Handles each monster whose MonsterBeforeDestroy tag is enabled: it puts a new MonsterDestroyTag
// on the monster, requests the destroy effect if there is one, and then the drops. createDrops
// places the listed items on ring positions around the corpse and requests experience and gold
// separately.
constexpr float kDropSpacing = 1.5f;

void createDrops(World& world, Entity monster, const MonsterProperties& properties, const CreatureProperties& creature,
                 vec3 position) {
  CreatureHelper::RingPositions positions(position, kDropSpacing);
  // Entries flagged as experience or gold are skipped here; those two are requested below from the
  // monster's properties.
  for (const MonsterDropInfo& item : *world.get<List<MonsterDropInfo>>(monster))
    if (!item.IsExp && !item.IsGold)
      Request(world, DropItemCreateBuffer{item.ItemId, positions.next(), item.ItemCount});
  // Taken after the items, so experience and gold share one spot that follows theirs in the ring.
  const vec3 dropPosition = positions.next();
  if (properties.DynamicExpDropProb > 0)
    Request(world, DynamicExpDropEvents{dropPosition, properties.DynamicExpDropProb, properties.DynamicExpFactor});
  if (properties.DynamicGoldDropProb > 0)
    Request(world, DynamicGoldDropEvents{dropPosition, properties.DynamicGoldDropProb, properties.DynamicGoldFactor,
                                         creature.Type});
}

} // namespace

void MonsterBeforeDestroySystem::run(World& world) {
  world.each<MonsterBeforeDestroy, MonsterProperties, CreatureProperties, LocalTransform>(
      [&](Entity monster, const MonsterProperties& properties, const CreatureProperties& creature,
          const LocalTransform& transform) {
        // Disabled at once, because a tag left on would create the drops again on the next run.
        world.frameEnd.setEnabled<MonsterBeforeDestroy>(monster, false);
        world.frameEnd.put(monster, MonsterDestroyTag{});
        if (properties.DestroyResId >= 1) {
          EffectCreateBuffer effect;
          effect.ResourceId = properties.DestroyResId;
          effect.Pos = transform.position;
          effect.Scale = transform.scale;
          effect.FlipToLeft = creature.LookingLeft;
          Request(world, effect);
        }
        // MonsterDeadSystem sets BanDrop if the death request asked for it, as it does for expired
        // lifetimes.
        if (!properties.BanDrop) createDrops(world, monster, properties, creature, transform.position);
      });
}

} // namespace Combat
