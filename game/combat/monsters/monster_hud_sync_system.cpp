// Moves the health bars and spore counters along with their monsters, and updates what they show.
#include "engine/ecs/transform.h"
#include "game/combat/actors/buff_helper.h"
#include "game/combat/monsters/monsters.h"
#include "game/combat/monsters/systems.h"
#include "game/combat/presentation/views.h"
#include "game/combat/world/singletons.h"

namespace Combat {
namespace {

// Moves a bar and sets how much of it is filled. Returns false if the bar no longer exists.
bool updateBar(World& world, Entity bar, float fill, vec3 position, float scale) {
  LocalTransform* transform = world.get<LocalTransform>(bar);
  MatProgressFill* progress = world.get<MatProgressFill>(bar);
  if (!transform || !progress) return false;
  progress->Value = fill;
  *transform = {position, scale};
  return true;
}

} // namespace

void MonsterHudSyncSystem::run(World& world) {
  world.each<ProgressBarComponent, CreatureProperties, LocalTransform>(
      [&](Entity monster, const ProgressBarComponent& bar, const CreatureProperties& creature,
          const LocalTransform& transform) {
        const vec3 barPosition = transform.position + vec3(0, 0.5f * transform.scale, 0);
        const float scale = creature.Type == ECreatureType::Boss ? 2.5f : 1.5f;
        if (!updateBar(world, bar.Value, creature.CurHp / creature.MaxHp - 0.5f, barPosition, scale))
          world.setEnabled<ProgressBarComponent>(monster, false);
      });
  world.each<ProgressDotsComponent, CreatureProperties, LocalTransform>(
      [&](Entity monster, const ProgressDotsComponent& dots, const CreatureProperties& creature,
          const LocalTransform& transform) {
        const vec3 dotsPosition = transform.position - vec3(0, 0.5f * transform.scale, 0);
        const float scale = creature.Type == ECreatureType::Boss ? 1.5f : 0.75f;
        const float spores = BuffHelper::GetBuffResult(world, monster, BuffType::Spore).AddValue;
        if (!updateBar(world, dots.Value, spores, dotsPosition, scale))
          world.setEnabled<ProgressDotsComponent>(monster, false);
      });
}

} // namespace Combat
