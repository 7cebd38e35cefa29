// What a hit, a heal or a dodge looks like as a number, and how the number flies.
#include "engine/ecs/transform.h"
#include "game/combat/presentation/systems.h"
#include "game/combat/world/battle.h"
#include "game/combat/world/creature.h"
#include "game/combat/world/requests.h"

#include <algorithm>

namespace Combat {
namespace {

constexpr int kPlus = 1, kPercent = 5; // marks
constexpr vec2 kSpread{0.45f, 0.3f};   // two numbers on one spot read like a longer one

vec4 colorOf(ENumberType type) {
  switch (type) {
  case ENumberType::Lighting: return {0, 1, 1, 1};
  case ENumberType::Fire: return {1, 0.5f, 0, 1};
  case ENumberType::Curse: return {1, 0.25f, 1, 1};
  case ENumberType::Melt: return {1, 0.35f, 0.3f, 1};
  case ENumberType::Range: return {1, 0.8f, 0.75f, 1};
  case ENumberType::Poison: return {0.2f, 0.8f, 0.3f, 1};
  default: return vec4(1);
  }
}

DamageNumberCreateBuffer styled(const CreateDamageNumberBuffer& hit, bool onHero) {
  DamageNumberCreateBuffer number{.Number = hit.Value, .FlyDir = hit.Dir};
  const auto look = [&](float size, vec4 color) {
    number.ToScale = size;
    number.Color = color;
  };
  if (hit.IsDodge) {
    look(1.2f, {1, 1, 0, 1});
    number.IsMiss = true;
  } else if (hit.IsCure) {
    look(1.2f, {0, 1, 0, 1});
    number.PrefixMark = kPlus;
  } else if (onHero) {
    look(1.5f, {1, 0, 0, 1});
  } else if (hit.IsSuperCrit) {
    look(2, {1, 0.5f, 0, 1});
  } else if (hit.IsCrit) {
    look(1.5f, {1, 1, 0, 1});
  } else if (hit.IsPercent) {
    look(1.25f, {0, 0.8f, 1, 1});
    number.SuffixMark = kPercent;
  } else {
    look(1.1f, colorOf(hit.Type));
    number.IsMelt = hit.Type == ENumberType::Melt;
  }
  return number;
}

void removeNumber(World& world, Entity number) {
  if (const Children* glyphs = world.get<Children>(number))
    for (const Entity glyph : *glyphs) RequestDestroy(world, glyph);
  RequestDestroy(world, number);
}

} // namespace

void CreatureDamageNumberSystem::run(World& world) {
  Random& random = *world.one<RandomSeeds>();
  world.each<List<CreateDamageNumberBuffer>, CreatureProperties, LocalTransform>(
      [&](Entity entity, List<CreateDamageNumberBuffer>& hits, const CreatureProperties& creature,
          const LocalTransform& place) {
        for (const CreateDamageNumberBuffer& hit : hits) {
          DamageNumberCreateBuffer number = styled(hit, creature.Type == ECreatureType::Character);
          number.Position = place.position + vec3(random.range(-kSpread, kSpread), 0);
          Request(world, number);
        }
        hits.clear();
        world.set<List<CreateDamageNumberBuffer>>(entity, false); // until the next hit
      });
}

void AnimationDamageNumber::run(World& world) {
  constexpr float kAside = 0.3f, kUp = 5, kGravity = 15.8f, kPopTime = 0.15f;
  const float delta = FrameDelta(world);
  world.each<DamageNumberProperties, LocalTransform>(
      [&](Entity entity, DamageNumberProperties& number, LocalTransform& place) {
        if (number.MoveTime >= number.lifeTime) return removeNumber(world, entity);
        number.MoveTime += delta;
        if (!std::exchange(number.Init, true)) {
          const vec2 direction = unit(vec2(number.flyDir.x, number.flyDir.z));
          number.Velocity = vec3(direction == vec2(0) ? kAside : direction.x, kUp, 0) * number.flySpeed;
        }
        number.Velocity.y -= kGravity * delta;
        place.position += number.Velocity * delta;
        if (number.Velocity.y > 0) {
          number.ScaleTime += delta;
          place.scale = glm::mix(1.0f, number.toScale, std::min(number.ScaleTime / kPopTime, 1.0f));
        } else {
          place.scale = std::max(1.0f, place.scale + 5 * delta * (1 - place.scale));
        }
      });
}

} // namespace Combat
