// Shots fired by skills: delayed single shots, a gun emptied in all directions, and lasers.
#include "engine/ecs/transform.h"
#include "game/combat/actors/guns.h"
#include "game/combat/actors/loop_effect.h"
#include "game/combat/actors/states.h"
#include "game/combat/actors/systems.h"
#include "game/combat/world/battle.h"
#include "game/combat/world/cache_helper.h"
#include "game/combat/world/creature_helper.h"
#include "game/combat/world/requests.h"
#include "game/shell/math_helper.h"

#include <algorithm>

namespace Combat {
namespace {

// Takes atkValue by value, so the damage factor changes this one shot and not the attack values of
// the creature.
void shoot(World& world, Entity creature, AtkValue atkValue, const CreatureShootBullet& shot) {
  const WorldTransform* const from = world.get<WorldTransform>(shot.ShootEntity);
  // LocalMuzzlePos is added as it is, without being turned towards the shot's direction.
  const vec3 position = (from != nullptr ? from->position : shot.ShootPos) + shot.LocalMuzzlePos;
  if (shot.DamageFactor > 0) atkValue.Atk *= shot.DamageFactor;
  Request(world, BulletCreateBuffer{.BulletId = shot.BulletId,
                                    .Gun = shot.FromGun,
                                    .DisableSplit = shot.DisableSplit,
                                    .ShootPos = position,
                                    .Direction = shot.Direction,
                                    .ParentCreature = creature,
                                    .AtkValue = atkValue,
                                    .ScaleFactor = shot.ScaleFactor,
                                    .DistanceFactor = shot.RangeFactor,
                                    .SpeedFactor = shot.SpeedFactor,
                                    .SkillEntity = shot.SkillEntity,
                                    .IsSkillBullet = shot.IsSkillBullet,
                                    .FromSkillId = shot.FromSkillId,
                                    .DisableHitForce = shot.DisableHitForce,
                                    .DisableBounce = shot.DisableBounce,
                                    .DisablePene = shot.DisablePene,
                                    .DisableSplitBuff = shot.DisableSplitBuff});
  // The effect sits one length of Direction ahead of the point where the bullet starts.
  if (shot.MuzzleId >= 1)
    Request(world, EffectCreateBuffer{.ResourceId = shot.MuzzleId,
                                      .Pos = position + shot.Direction,
                                      .Rotation = MathHelper::GetQuaternionByForward(shot.Direction),
                                      .Scale = 1});
  if (shot.SoundId >= 1) Request(world, PlaySoundBuffer{.SoundId = shot.SoundId});
}

// ---- emptying the gun in all directions

void startEmptying(World& world, Entity entity, CreatureProperties& creature, GunProperties& gun,
                   SkillAutoShootAllBullet& shooting) {
  // From now on an emptied clip ends the skill. Before this point it must not, because the bullets
  // of AddClip are added only below.
  shooting.bInit = true;
  // GunReloadSystem does not count down a reload while this skill is enabled, so a running one
  // would never end and would keep a charge gun from shooting.
  gun.InReload = false;
  // Never goes above the capacity: 25 bullets plus 10 in a clip of 30 give 30.
  gun.CurrClip = std::min(gun.CurrClip + shooting.AddClip, gun.MaxClip);
  world.frameEnd.append(creature.EquipGun, GunEvents{.Type = EGunEvent::EnableForceRate, .Param1 = shooting.FireRate});
  // If the creature is shooting already, the gun needs no new start.
  if (!creature.InShoot) {
    creature.InShoot = true;
    world.setEnabled<GunStartShootTag>(creature.EquipGun, true);
  }
  if (shooting.BodyEffectUid == 0) shooting.BodyEffectUid = LoopEffect::Start(world, entity, shooting.EffectId);
}

// Undoes the forced rate and the body effect. Once the component is disabled, GunReloadSystem
// handles the gun normally again, and a clip that is too empty for a shot is reloaded.
void stopEmptying(World& world, Entity entity, Entity gun, SkillAutoShootAllBullet& shooting) {
  world.frameEnd.append(gun, GunEvents{.Type = EGunEvent::DisableForceRate});
  LoopEffect::End(world, entity, shooting.BodyEffectUid);
  world.setEnabled<SkillAutoShootAllBullet>(entity, false);
}

// A gun without a config counts as emptied. The fire systems skip such a gun, so its clip would
// never run out and the skill would not end. With a BulletCost of 2, a single bullet left also
// counts as emptied.
bool isEmptied(World& world, const GunProperties& gun) {
  const GunConfig* const config = CacheHelper::GetGunConfig(world, gun.Id);
  return config == nullptr || gun.CurrClip < config->BulletCost;
}

// Sends a new direction to the gun at the pace of the shots: a FireRate of 10 gives one update
// about every 0.1 seconds. The caller ends the skill at a FireRate of 0 or less, so the division
// below is valid.
void updateAim(World& world, CreatureProperties& creature, SkillAutoShootAllBullet& shooting, float dt) {
  if (shooting.Timer > 0) {
    shooting.Timer -= dt;
    return;
  }
  // The random number is scaled to a full circle in degrees, so 0.25 becomes 90. Without
  // RandomForward the current facing is sent.
  if (shooting.RandomForward)
    creature.FaceForward = MathHelper::GetForwardByAngle(world.singleton<RandomSeeds>()->unit() * 360);
  world.frameEnd.append(creature.EquipGun,
                        GunEvents{.Type = EGunEvent::Sync, .InShoot = true, .Dir = creature.FaceForward});
  shooting.Timer = 1 / shooting.FireRate;
}

// ---- lasers

struct Beams {
  // Shared by the picture and the bullets of a laser, so that both use the same directions.
  vec3 muzzle;
  // At least 1, which CreatureShootLaserSystem ensures; direction() divides by it.
  int count;
  // Spreads the beams evenly over a full circle, beginning with the first direction: 4 beams lie
  // at 0, 90, 180 and 270 degrees from it.
  vec3 direction(vec3 first, int i) const {
    return MathHelper::RotateAngle(first, static_cast<float>(i) * 360 / static_cast<float>(count));
  }
};

void showBeams(World& world, Entity entity, const CreatureProperties& creature, const CreatureShootLaser& laser,
               const Beams& beams) {
  EffectCreateBuffer effect{.DelayDestroy = laser.ContTime, .Scale = creature.ScaleWithSkill, .Link = entity};
  if (laser.MuzzleId >= 1) {
    // Copied before the fields of the beams are set, so the muzzle effect gets neither their
    // length nor their rotation.
    EffectCreateBuffer muzzle = effect;
    muzzle.ResourceId = laser.MuzzleId;
    muzzle.Pos = beams.muzzle;
    muzzle.IsLoop = true;
    Request(world, muzzle);
  }
  effect.ResourceId = laser.EffectId;
  effect.Length = laser.Length;
  // The beams are requested once and then turn by themselves. The speed must be the one by which
  // CreatureShootLaserSystem turns laser.Forward, or the picture and the damage drift apart. Beams
  // of the monster team are marked for the monster pause because that system stops turning paused
  // monsters as well.
  effect.RotateData = {.Enable = laser.RotateSpeed != 0,
                       .Speed = laser.RotateSpeed,
                       .Radius = laser.CenterDist,
                       .WithMonsterPause = creature.AtkValue.Team == ETeamId::Monster};
  for (int i = 0; i < beams.count; ++i) {
    const vec3 direction = beams.direction(laser.Forward, i);
    // The picture begins CenterDist ahead of the muzzle, while the bullets in fireBeams() start at
    // the muzzle itself.
    effect.Pos = beams.muzzle + direction * laser.CenterDist;
    effect.Rotation = MathHelper::GetQuaternionByForward(direction);
    Request(world, effect);
  }
}

void fireBeams(World& world, Entity entity, const CreatureProperties& creature, const CreatureShootLaser& laser,
               const Beams& beams) {
  // One round of damage: a bullet for each beam. Splitting and bouncing are turned off, so the
  // damage keeps to the lines of the beams.
  for (int i = 0; i < beams.count; ++i)
    Request(world, BulletCreateBuffer{.BulletId = laser.BulletId,
                                      .DisableSplit = true,
                                      .ShootPos = beams.muzzle,
                                      .Direction = beams.direction(laser.Forward, i),
                                      .ParentCreature = entity,
                                      .AtkValue = creature.AtkValue,
                                      .DisableBounce = true,
                                      .DisableSplitBuff = true});
}

} // namespace

void CreatureShootSkillBulletSystem::run(World& world) {
  const float dt = FrameDelta(world);
  world.each<List<CreatureShootBullet>, CreatureProperties>(
      [&](Entity entity, List<CreatureShootBullet>& shots, const CreatureProperties& creature) {
        // The timers of a paused monster stand still, so its delayed shots come later by the
        // length of the pause.
        if (CreatureHelper::IsPausedMonster(world, creature)) return;
        // Runs backwards because entries are removed on the way. Shots that fall due in the same
        // frame are therefore fired from the last entry to the first.
        for (std::size_t i = shots.size(); i-- > 0;) {
          shots[i].ShootTimer -= dt;
          if (shots[i].ShootTimer > 0) continue;
          shoot(world, entity, creature.AtkValue, shots[i]);
          shots.removeAt(i);
        }
        // Keeps the rule that the list is enabled only while it has entries.
        if (shots.empty()) world.setEnabled<List<CreatureShootBullet>>(entity, false);
      });
}

void CreatureShootAllBulletSystem::run(World& world) {
  const float dt = FrameDelta(world);
  world.each<SkillAutoShootAllBullet, CreatureProperties>(
      [&](Entity entity, SkillAutoShootAllBullet& shooting, CreatureProperties& creature) {
        GunProperties* const gun = world.get<GunProperties>(creature.EquipGun);
        // The order of the tests counts: the gun is dereferenced only after the null check, and
        // the clip is examined only after the start, since the skill may begin with an empty clip
        // that AddClip fills.
        const bool isOver =
            creature.InDead || gun == nullptr || shooting.FireRate <= 0 || (shooting.bInit && isEmptied(world, *gun));
        // One branch per frame: the first run starts the skill, later ones update the aim, and the
        // end takes precedence over both.
        if (isOver) stopEmptying(world, entity, creature.EquipGun, shooting);
        else if (!shooting.bInit) startEmptying(world, entity, creature, *gun, shooting);
        else updateAim(world, creature, shooting, dt);
      });
}

void CreatureShootLaserSystem::run(World& world) {
  const float dt = FrameDelta(world);
  world.each<CreatureShootLaser, CreatureProperties, LocalTransform>(
      [&](Entity entity, CreatureShootLaser& laser, CreatureProperties& creature, const LocalTransform& transform) {
        // Tested before the pause, so a dead creature loses its laser even while monsters are
        // paused.
        if (creature.InDead || laser.Timer >= laser.ContTime) {
          creature.InLaser = false;
          return world.setEnabled<CreatureShootLaser>(entity, false);
        }
        if (CreatureHelper::IsPausedMonster(world, creature)) return;
        // Computed again each frame, so the damage follows the creature when it moves.
        const Beams beams{transform.position + CreatureHelper::GetLocalMuzzlePos(world, entity),
                          std::max(1, laser.SplitCount)};
        // The first run only shows the beams. Time and damage begin to count in the next frame.
        if (!laser.bInit) {
          laser.bInit = true;
          creature.InLaser = true;
          return showBeams(world, entity, creature, laser, beams);
        }
        laser.Timer += dt;
        laser.BulletTimer += dt;
        // Turns every frame, not only when bullets are fired, to keep step with the picture.
        if (laser.RotateSpeed != 0) laser.Forward = MathHelper::RotateForward(laser.Forward, dt * laser.RotateSpeed);
        // Fires once more than 0.1 seconds have gathered and drops the rest. With frames of 0.04
        // seconds the timer reads 0.04, 0.08 and 0.12, so every third frame deals damage.
        if (laser.BulletTimer <= 0.1f) return;
        laser.BulletTimer = 0;
        fireBeams(world, entity, creature, laser, beams);
      });
}

} // namespace Combat
