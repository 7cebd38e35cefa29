// Systems for creatures, guns, bullets, doodads and buffs. world/schedule.cpp defines their order.
#pragma once

#include "engine/ecs/world.h"

namespace Combat {
using namespace engine;

// ---- doodads
struct DoodadHitCreaturesSystem { // counts down the time until a doodad can hit the same creature again
  static void run(World& world);
};
struct DoodadSystem {
  static void run(World& world);
};

// ---- guns
struct GunEventSystem {
  static void run(World& world);
};
struct GunFireDefaultSystem {
  static void run(World& world);
};
struct GunFireChargeSystem {
  static void run(World& world);
};
struct GunReloadSystem { // also moves the gun along with its master
  static void run(World& world);
};

// ---- bullets
struct BulletCheckMasterSystem { // removes bullets whose shooter no longer exists
  static void run(World& world);
};
struct BulletDirectMoveSystem {
  static void run(World& world);
};
struct BulletSplitSystem {
  static void run(World& world);
};
struct BulletBehaviourTriggerSystem {
  static void run(World& world);
};
struct BulletBehaviourActionSystem {
  static void run(World& world);
};
struct BulletHitSystem {
  static void run(World& world);
};
struct BulletBombSystem { // explodes and removes bullets
  static void run(World& world);
};

// ---- buffs
struct BuffRemoveSystem { // ends expired buffs
  static void run(World& world);
};
struct BuffUpdateSystem {
  static void run(World& world);
};

// ---- creatures
struct CreatureDebuffCdSystem {
  static void run(World& world);
};
struct CreatureEventProcessSystem {
  static void run(World& world);
  // Both functions space the summons of one circle evenly.
  static void ResetSummonAroundAngle(World& world, Entity master, int circleId);
  static void ResetSummonFollowAngle(World& world, Entity master, int circleId);
};
struct CreatureForceTargetSystem {
  static void run(World& world);
};
struct CreatureDisableHitForceSystem {
  static void run(World& world);
};
struct CreatureDisableHurtSystem {
  static void run(World& world);
};
struct CreatureDisableMoveSystem {
  static void run(World& world);
};
struct CreatureRepelSystem { // moves creatures that are knocked back
  static void run(World& world);
};
struct CreatureRepelCdSystem {
  static void run(World& world);
};
struct CreatureDashEnterSystem {
  static void run(World& world);
};
struct CreatureDashUpdateSystem {
  static void run(World& world);
};
struct CreatureAttackerAbsorbSystem { // updates the fields that pull enemies
  static void run(World& world);
};
struct CreatureAbsorbSystem { // moves the enemies that are being pulled
  static void run(World& world);
};
struct CreatureShieldRecoverySystem {
  static void run(World& world);
};
struct CreatureShootSkillBulletSystem {
  static void run(World& world);
};
struct CreatureShootAllBulletSystem {
  static void run(World& world);
};
struct CreatureShootLaserSystem {
  static void run(World& world);
};
struct CreatureEntitiesDestroySystem { // removes destroyed buffs and skills from the creatures' lists
  static void run(World& world);
};

} // namespace Combat
