// Automatic aim: heroes aim at the nearest enemy in range, and their gun fires while there is one.
#include "engine/ecs/transform.h"
#include "game/combat/actors/buff_helper.h"
#include "game/combat/actors/guns.h"
#include "game/combat/actors/states.h"
#include "game/combat/hero/hero_systems.h"
#include "game/combat/world/battle.h"
#include "game/combat/world/cache_helper.h"
#include "game/combat/world/physics_helper.h"

namespace Combat {
namespace {

constexpr float kRetargetDelay = 0.5f; // seconds until a new target is chosen, longer while the gun charges
constexpr float kFirstShotTime = 2;    // battle time in seconds from which heroes fire automatically
// The gun prefers targets that have fewer stacks than this of the buff type GunConfig::TargetCheckBuffType.
constexpr float kEnoughStacks = 3;
constexpr float kMarkerDepth = -0.3f;

// Runs for dead heroes too. Scale 0 hides the marker when the hero is dead or the target has no
// LocalTransform, and only the marker's own rotation is carried over from its old transform.
void placeMarker(World& world, const PlayerAutoShoot& aim, const CreatureProperties& hero) {
  const auto* marker = world.get<LocalTransform>(aim.AimEffect);
  if (!marker) return;
  // PlayerAutoTargetSystem skips dead heroes and leaves their aim.Target as it was, so death has
  // to be tested here.
  const auto* target = hero.InDead ? nullptr : world.get<LocalTransform>(aim.Target);
  LocalTransform markerTransform{.position = vec3(0), .scale = 0, .rotation = marker->rotation};
  if (target) {
    markerTransform.position = {target->position.x, target->position.y, kMarkerDepth};
    markerTransform.scale = aim.AimEffectOriginScale;
  }
  world.frameEnd.put(aim.AimEffect, markerTransform);
}

// Returns the empty entity if no enemy qualifies. Comparing squared distances gives the same order
// as real ones.
Entity nearestTarget(World& world, Entity hero, vec3 position, float range, BuffType avoidedBuff) {
  Entity best;
  bool bestHasStacks = false;
  float bestDistance = 0;
  for (const Entity enemy : PhysicsHelper::OverlapEnemies(world, hero, position, range, false, true)) {
    const auto* transform = world.get<LocalTransform>(enemy);
    if (!transform) continue;
    // With BuffType::None no enemy counts as having stacks, so distance alone decides.
    const bool hasStacks =
        avoidedBuff != BuffType::None && BuffHelper::GetBuffResult(world, enemy, avoidedBuff).AddValue >= kEnoughStacks;
    const vec3 offset = transform->position - position;
    const float distance = glm::dot(offset, offset);
    // Stacks outrank distance. If the best so far has 3 stacks at distance 1, an enemy with 2
    // stacks at distance 5 still replaces it, and not the other way round. At equal distance the
    // enemy found first stays.
    if (best && (hasStacks != bestHasStacks ? hasStacks : distance >= bestDistance)) continue;
    best = enemy;
    bestHasStacks = hasStacks;
    bestDistance = distance;
  }
  return best;
}

} // namespace

void PlayerAutoTargetSystem::run(World& world) {
  // Markers are placed before targets are chosen, so a target chosen below gets its marker in the
  // next run.
  world.each<PlayerAutoShoot, CreatureProperties>(
      [&](const PlayerAutoShoot& aim, const CreatureProperties& hero) { placeMarker(world, aim, hero); });

  world.each<PlayerAutoShoot, PlayerProperties, CreatureProperties, WorldTransform>(
      [&](Entity entity, PlayerAutoShoot& aim, const PlayerProperties& player, const CreatureProperties& hero,
          const WorldTransform& transform) {
        if (hero.InDead) return;
        // PlayerShootSystem sets aim.Value. Dropping the target here also hides the marker in the
        // next run.
        if (!aim.Value) {
          aim.Target = {};
          return;
        }
        BuffType avoidedBuff = BuffType::None;
        const auto* target = world.get<CreatureProperties>(aim.Target);
        const auto* gun = world.get<GunProperties>(hero.EquipGun);
        if (target && gun) {
          // The timer is tested before it grows. At 0.2 s a frame it reaches 0.2, 0.4 and 0.6, and
          // the fourth run chooses anew unless the gun is charging. A dead target is replaced
          // without waiting.
          if (aim.Timer < kRetargetDelay || gun->InCharge) {
            aim.Timer += FrameDelta(world);
            if (!target->InDead) return;
          }
          if (const GunConfig* config = CacheHelper::GetGunConfig(world, gun->Id))
            avoidedBuff = config->TargetCheckBuffType;
        }
        aim.Timer = 0;
        aim.Target = nearestTarget(world, entity, transform.position, player.ViewRange, avoidedBuff);
      });
}

// Callers may call this in each run, as InShoot lets the stop tag and the event through only once
// per burst.
void PlayerShootSystem::StopShoot(World& world, CreatureProperties& hero) {
  if (!hero.InShoot) return;
  hero.InShoot = false;
  world.frameEnd.setEnabled<GunStopShootTag>(hero.EquipGun, true);
  world.frameEnd.append(hero.EquipGun,
                        GunEvents{.Type = EGunEvent::Sync, .Param1 = world.singleton<GlobalTime>()->Time});
}

void PlayerShootSystem::run(World& world) {
  const GlobalTime& time = *world.singleton<GlobalTime>();
  const InputProperties& input = *world.singleton<InputProperties>();
  world.each<PlayerAutoShoot, CreatureProperties, CreatureMuzzleLocal, LocalTransform>(
      [&](Entity entity, PlayerAutoShoot& aim, CreatureProperties& hero, const CreatureMuzzleLocal& muzzle,
          const LocalTransform& transform) {
        // Tags and events below are written to the equipped gun, so it has to exist. While
        // SkillAutoShootAllBullet is enabled, InShoot and the gun are left alone.
        if (hero.InDead || !world.get<GunProperties>(hero.EquipGun) || world.isEnabled<SkillAutoShootAllBullet>(entity))
          return;
        const bool canAct = !hero.InDash && !hero.InFreeze;
        // Dashing or freezing turns automatic aim off, which makes PlayerAutoTargetSystem drop the
        // target. Afterwards firing waits until a new one is chosen.
        aim.Value = canAct && input.AttackMode == EAttackJoyMode::Auto;

        vec3 facing, fireDirection;
        if (aim.Value) {
          const auto* target = world.get<LocalTransform>(aim.Target);
          if (!target || time.Time < kFirstShotTime) return StopShoot(world, hero);
          facing = normalizeOrZero(target->position - transform.position);
          // The shot is aimed from the muzzle, the body from the hero's position. With the hero at
          // (0, 0), the muzzle offset (0, 1) and the target at (4, 1), the hero faces about (0.97,
          // 0.24) but fires along (1, 0).
          fireDirection = normalizeOrZero(target->position - (transform.position + muzzle.Value));
        } else if (canAct && input.AttackMode == EAttackJoyMode::Semi)
          facing = fireDirection = normalizeOrZero(vec3(input.AttackDirection, 0));
        else return StopShoot(world, hero);

        hero.FaceForward = facing;
        // The start tag is set only when shooting begins, while the event below is sent in each
        // run to keep the gun's direction current.
        if (!hero.InShoot) {
          hero.InShoot = true;
          world.frameEnd.setEnabled<GunStartShootTag>(hero.EquipGun, true);
        }
        world.frameEnd.append(hero.EquipGun, GunEvents{.Type = EGunEvent::Sync, .InShoot = true, .Dir = fireDirection});
      });
}

} // namespace Combat
