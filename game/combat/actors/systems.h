// Everything that runs by itself on what creatures carry. The order of all systems stands in world/schedule.cpp.
#pragma once

#include "engine/ecs/world.h"

namespace Combat {
using namespace engine;

// ---- doodads
struct DoodadHitCreaturesSystem { // who may be hit again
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
struct GunReloadSystem { // and keeps the gun in its master's hand
  static void run(World& world);
};

// ---- bullets
struct BulletCheckMasterSystem { // a bullet ends with its master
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
struct BulletBombSystem { // the end of every flight
  static void run(World& world);
};

// ---- buffs
struct BuffRemoveSystem { // whose time is up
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
  // Spread the summons of one circle evenly.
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
struct CreatureRepelSystem { // moves who is knocked back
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
struct CreatureAttackerAbsorbSystem { // fields that pull
  static void run(World& world);
};
struct CreatureAbsorbSystem { // and who is pulled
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
struct CreatureEntitiesDestroySystem { // forgets buffs and skills that are gone
  static void run(World& world);
};

} // namespace Combat
