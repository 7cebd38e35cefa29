// Ends bullets: deals explosion damage, plays effect and sound, and creates the doodad that some bullets leave.
#include "engine/ecs/transform.h"
#include "game/combat/actors/bullet_helper.h"
#include "game/combat/actors/states.h"
#include "game/combat/actors/systems.h"
#include "game/combat/hero/skills/skill_helper.h"
#include "game/combat/world/battle.h"
#include "game/combat/world/cache_helper.h"
#include "game/combat/world/physics_helper.h"
#include "game/combat/world/requests.h"

#include <algorithm>

namespace Combat {
namespace {

// Hits each enemy in the explosion radius that the bullet has not hit yet.
void hitArea(World& world, Entity bullet, const BulletProperties& properties, const BulletConfig& config,
             vec3 position) {
  // Without the shooter there is no area damage, but explode() still goes on to the effect, the
  // sound and the doodad.
  if (world.get<CreatureProperties>(properties.MasterCreature) == nullptr) return;
  // Uses the bullet's team instead of the shooter's, because a reflected bullet has changed teams.
  const auto& alreadyHit = *world.get<List<BulletHitCreature>>(bullet);
  for (const Entity target : PhysicsHelper::OverlapEnemies(world, properties.AtkValue.Team, position,
                                                           properties.BombRadius, config.HitSameTeam)) {
    if (world.isEnabled<DisableHurtTag>(target)) continue;
    // A creature that was hit directly does not take the explosion on top. HitCreature adds to
    // this same list, so a target that turned up twice in the search would still be hit once.
    // Bounces clear the list, so hits before the last bounce do not count.
    if (std::any_of(alreadyHit.begin(), alreadyHit.end(),
                    [&](const BulletHitCreature& hit) { return hit.Value == target; }))
      continue;
    const LocalTransform* const transform = world.get<LocalTransform>(target);
    BulletHelper::HitCreature(world, bullet, config, target, transform != nullptr ? transform->position : vec3(0),
                              true);
  }
}

// Runs everything that the end of a bullet sets off. Each step has its own condition, so a bullet
// without a radius can still play a sound or leave a doodad.
void explode(World& world, Entity bullet, const BulletProperties& properties, const BulletConfig& config,
             vec3 position) {
  if (properties.BombRadius > 0) hitArea(world, bullet, properties, config, position);
  // The scale is the diameter: a radius of 1.5 gives 3. The player's setting for low effects
  // suppresses the effect but not the damage.
  if (config.BombEffectId >= 1 && !world.singleton<SettingData>()->LowEffect)
    Request(world, EffectCreateBuffer{.ResourceId = config.BombEffectId,
                                      .Pos = position,
                                      .Scale = 2 * properties.BombRadius,
                                      .LimitGroup = 2});
  if (config.BombSound >= 1) Request(world, PlaySoundBuffer{.SoundId = config.BombSound});
  if (config.BombCameraShake != ECameraShake::None)
    world.frameEnd.put(GlobalEntity(world), PlayCameraShakeTag{config.BombCameraShake, position});
  // Fires for bullets without a radius too, and regardless of whether anything was hit.
  SkillHelper::DoSkillTrigger(
      world, properties.MasterCreature,
      {.Type = ESkillTrigger::OnBulletExplosion, .BulletId = properties.BulletId, .Pos = position});
  // The doodad inherits the bullet's attack values, including the team, so the doodad of a
  // reflected bullet belongs to the new side.
  if (config.BombDoodadId >= 1)
    Request(world, DoodadCreateBuffer{.DoodadId = config.BombDoodadId,
                                      .Position = position,
                                      .Attacker = properties.MasterCreature,
                                      .AtkValue = properties.AtkValue});
  // The skill may have ended while the bullet was in flight, so it is checked before anything is
  // queued on it.
  if (properties.AllowSkillEndAction && SkillHelper::IsValidSkill(world, properties.SkillEntity))
    world.frameEnd.append(properties.SkillEntity, SkillEndBuffer{.Pos = position, .AtkValue = properties.AtkValue});
}

} // namespace

void BulletBombSystem::run(World& world) {
  world.each<BulletProperties, LocalTransform>(
      [&](Entity bullet, const BulletProperties& properties, const LocalTransform& transform) {
        // Other code ends a bullet by setting this flag, and the explosion happens here.
        if (!properties.BombFlag) return;
        if (const BulletConfig* const config = CacheHelper::GetBulletConfig(world, properties.BulletId))
          explode(world, bullet, properties, *config, transform.position);
        // Outside the config check, so that a bullet without a config row is removed as well.
        RequestDestroy(world, bullet);
      });
}

} // namespace Combat
