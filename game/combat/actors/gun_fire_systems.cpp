// Fires guns while their master shoots and the clip has enough bullets.
#include "engine/base/maths.h"
#include "engine/ecs/transform.h"
#include "game/combat/actors/gun_helper.h"
#include "game/combat/actors/loop_effect.h"
#include "game/combat/actors/systems.h"
#include "game/combat/world/battle.h"
#include "game/combat/world/cache_helper.h"
#include "game/combat/world/creature_helper.h"
#include "game/combat/world/requests.h"
#include "game/shell/math_helper.h"

namespace Combat {
namespace {

// Does nothing unless a reload is running, so the master gets StopReload just for a reload that is
// really broken off. The clip is left as it is: the bullets come in endReload() when the time is
// up, so a cancelled reload adds none.
void cancelReload(World& world, GunProperties& gun) {
  if (!gun.InReload) return;
  gun.InReload = false;
  world.frameEnd.append(gun.Master, HybridEvent{EHybridEvent::StopReload});
}

// Starts the muzzle flame and the laser beam, which last as long as the shooting.
void startLoops(World& world, Entity entity, GunProperties& gun, const GunConfig& config) {
  // An id of 0 means that no loop is running. Without this test a second start would overwrite the
  // id of the running effect, and that effect could no longer be ended. The LowEffect setting
  // suppresses the flame but not the laser beam below.
  if (gun.MuzzleLoop && gun.MuzzleEffectId == 0 && !world.singleton<SettingData>()->LowEffect)
    gun.MuzzleEffectId = LoopEffect::Start(world, entity, config.MuzzleResourceId);
  if (config.FireMode == EFireMode::Laser && gun.LaserEffectId == 0)
    gun.LaserEffectId = LoopEffect::Start(world, entity, toInt(config.FireModeParam1));
}

// Has a side effect: each call counts as one shot while the change is enabled, so call it once per
// bullet. With NeedShootCount 3 the counter goes 1, 2 and returns the usual bullet, then reaches
// 3, is reset to 0 and returns the special one.
int nextBulletId(GunDefaultMode& mode) {
  GunChangeNextBulletId& change = mode.ChangeNextBullet;
  if (!change.Enable || ++change.CurrShootCount < change.NeedShootCount) return mode.BulletId;
  change.CurrShootCount = 0;
  return change.BulletId;
}

void playChargeSound(World& world, const GunChargeMode& charge) {
  Request(world, PlaySoundBuffer{.SoundId = charge.ChargeSoundId});
}

// Fires without charging, at ForceShootRate, which the caller has checked to be above 0. A rate of
// 5 sets a wait of 1 / 5 = 0.2 seconds. With too few bullets no wait is set, so the gun fires in
// the first frame in which the clip suffices.
void fireForced(World& world, Entity entity, GunProperties& gun, const GunChargeMode& charge, const GunConfig& config,
                vec3 position) {
  if (gun.NextShootTime > 0) {
    gun.NextShootTime -= FrameDelta(world);
    return;
  }
  if (gun.CurrClip < config.BulletCost) return;
  gun.NextShootTime = 1 / gun.ForceShootRate;
  if (world.isEnabled<GunStartShootTag>(entity)) {
    world.setEnabled<GunStartShootTag>(entity, false);
    cancelReload(world, gun);
  }
  GunHelper::ShootBullet(world, entity, config, charge.BulletId, config.BulletCost, position);
}

// Runs one frame of the cycle charge, shoot, charge again. The start tag stays enabled until the
// gun may shoot and has enough bullets, so a start that comes during a reload is not lost but
// takes effect afterwards.
void fireCharged(World& world, Entity entity, GunProperties& gun, GunChargeMode& charge, const GunConfig& config,
                 LocalTransform& transform) {
  // Reads ChargeMaxTime before start() changes it. It is 0 before the gun's first charge, so the first shot is fired
  // immediately.
  const float chargeTime = charge.ChargeMaxTime;
  const bool startsShooting = world.isEnabled<GunStartShootTag>(entity);
  if (startsShooting) {
    world.setEnabled<GunStopShootTag>(entity, false);
    // StartCharge() overwrites EffectUniqueId, so a charge effect left from earlier shooting must
    // be ended first.
    LoopEffect::End(world, entity, charge.EffectUniqueId);
    charge.ChargeTimer = 0;
  }
  if (world.get<CreatureProperties>(gun.Master)->DisableShoot || gun.InReload || !gun.InShoot) return;
  // Comes before the clip check, so the gun keeps following the aim while it lacks bullets.
  transform.rotation = MathHelper::GetQuaternionByForward(gun.ShootDirection);
  if (gun.CurrClip < config.BulletCost) return;

  const auto start = [&] {
    GunHelper::StartCharge(world, entity, charge);
    playChargeSound(world, charge);
  };
  if (startsShooting) {
    world.setEnabled<GunStartShootTag>(entity, false);
    start();
    gun.InCharge = true;
  }
  charge.ChargeTimer += FrameDelta(world);
  if (charge.ChargeTimer < chargeTime) return;

  GunHelper::ShootBullet(world, entity, config, charge.ChargeBulletId, config.BulletCost, transform.position);
  charge.ChargeTimer = 0;
  LoopEffect::End(world, entity, charge.EffectUniqueId);
  playChargeSound(world, charge);
  gun.InCharge = false;
  // ShootBullet() has already taken its bullets, so this tests what is left for the next shot.
  // With a cost of 1 and 1 bullet left a new charge begins; with 0 left no charge effect appears
  // and GunReloadSystem starts a reload.
  if (gun.CurrClip >= config.BulletCost) start();
}

} // namespace

void GunFireDefaultSystem::run(World& world) {
  const float dt = FrameDelta(world);
  world.each<GunDefaultMode, GunProperties, LocalTransform>(
      [&](Entity entity, GunDefaultMode& mode, GunProperties& gun, LocalTransform& transform) {
        const CreatureProperties* const master = world.get<CreatureProperties>(gun.Master);
        const GunConfig* const config = master != nullptr ? CacheHelper::GetGunConfig(world, gun.Id) : nullptr;
        if (config == nullptr) return;
        // Handled before the checks that may return below, so the loops end even if the master is
        // paused or may not shoot. Coming before the start tag, it also clears the ids, so that a
        // start in the same frame can begin new loops.
        if (world.isEnabled<GunStopShootTag>(entity)) {
          world.setEnabled<GunStopShootTag>(entity, false);
          LoopEffect::End(world, entity, gun.MuzzleEffectId);
          LoopEffect::End(world, entity, gun.LaserEffectId);
        }
        if (master->DisableShoot || CreatureHelper::IsPausedMonster(world, *master)) return;

        if (gun.InShoot) transform.rotation = MathHelper::GetQuaternionByForward(gun.ShootDirection);
        // The wait runs on while the master does not shoot. At 4 shots per second it is 0.25
        // seconds; with frames of 0.1 seconds it falls to 0.15, 0.05 and -0.05, and the following
        // frame fires.
        if (!gun.InShoot || gun.NextShootTime > 0) {
          if (gun.NextShootTime > 0) gun.NextShootTime -= dt;
          return;
        }
        const float rate =
            gun.ForceShootRate > 0 ? gun.ForceShootRate : GunHelper::CalcFireRate(world, config->FireRate, gun.Master);
        // Must precede the division and the start tag. An empty clip thus neither cancels the
        // reload that would fill it nor uses up the tag.
        if (gun.CurrClip < config->BulletCost || rate <= 0) return;
        gun.NextShootTime = 1 / rate;
        if (world.isEnabled<GunStartShootTag>(entity)) {
          world.setEnabled<GunStartShootTag>(entity, false);
          cancelReload(world, gun);
          startLoops(world, entity, gun, *config);
        }
        GunHelper::ShootBullet(world, entity, *config, nextBulletId(mode), config->BulletCost, transform.position);
      });
}

void GunFireChargeSystem::run(World& world) {
  world.each<GunChargeMode, GunProperties, LocalTransform>(
      [&](Entity entity, GunChargeMode& charge, GunProperties& gun, LocalTransform& transform) {
        const CreatureProperties* const master = world.get<CreatureProperties>(gun.Master);
        if (master == nullptr || CreatureHelper::IsPausedMonster(world, *master)) return;
        const GunConfig* const config = CacheHelper::GetGunConfig(world, gun.Id);
        if (config == nullptr) return;
        // Chosen anew each frame. While the forced rate is set, ChargeTimer stands still.
        if (gun.ForceShootRate > 0) fireForced(world, entity, gun, charge, *config, transform.position);
        else fireCharged(world, entity, gun, charge, *config, transform);
      });
}

} // namespace Combat
