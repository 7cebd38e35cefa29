// The view has shown the death: now the monster leaves what it carried.
#include "engine/base/maths.h"
#include "engine/ecs/transform.h"
#include "game/combat/monsters/monsters.h"
#include "game/combat/monsters/systems.h"
#include "game/combat/world/battle.h"
#include "game/combat/world/requests.h"

namespace Combat {
namespace {

constexpr float kSpacing = 1.5f;

// The first item lies where the monster died, the next ones in rings round it.
struct Layout {
  vec3 centre;
  int ring = 0, place = 0;

  vec3 next() {
    const float angle = ring == 0 ? 0 : static_cast<float>(place) * 60 / static_cast<float>(ring) * kRadians;
    const float radius = kSpacing * static_cast<float>(ring);
    if (++place >= 6 * ring) {
      ++ring;
      place = 0;
    }
    return centre + vec3(radius * sine(angle), radius * cosine(angle), 0);
  }
};

void drop(World& world, Entity monster, const MonsterProperties& properties, const CreatureProperties& creature,
          vec3 position) {
  Layout layout{position};
  for (const MonsterDropInfo& item : *world.get<List<MonsterDropInfo>>(monster))
    if (!item.IsExp && !item.IsGold) Request(world, DropItemCreateBuffer{item.ItemId, layout.next(), item.ItemCount});
  const vec3 place = layout.next();
  if (properties.DynamicExpDropProb > 0)
    Request(world, DynamicExpDropEvents{place, properties.DynamicExpDropProb, properties.DynamicExpFactor});
  if (properties.DynamicGoldDropProb > 0)
    Request(world,
            DynamicGoldDropEvents{place, properties.DynamicGoldDropProb, properties.DynamicGoldFactor, creature.Type});
}

} // namespace

void MonsterBeforeDestroySystem::run(World& world) {
  if (world.one<GlobalTime>()->InPause) return;
  world.each<MonsterBeforeDestroy, MonsterProperties, CreatureProperties, LocalTransform>(
      [&](Entity monster, const MonsterProperties& properties, const CreatureProperties& creature,
          const LocalTransform& transform) {
        world.frameEnd.set<MonsterBeforeDestroy>(monster, false);
        world.frameEnd.put(monster, MonsterDestroyTag{});
        if (properties.DestroyResId >= 1) {
          EffectCreateBuffer effect;
          effect.ResourceId = properties.DestroyResId;
          effect.Pos = transform.position;
          effect.Scale = transform.scale;
          effect.FlipToLeft = creature.LookingLeft;
          Request(world, effect);
        }
        if (!properties.BanDrop) drop(world, monster, properties, creature, transform.position);
      });
}

} // namespace Combat
