// Systems for creatures, guns, bullets, doodads and buffs. world/schedule.cpp defines their order.
#pragma once

#include "engine/ecs/world.h"

namespace Combat {
using namespace engine;

// ---- doodads
struct DoodadHitCreaturesSystem { // counts down the time until a doodad can hit the same creature again
  static void run(World& world);
};
struct DoodadSystem { // moves doodads, applies their areas, triggers traps
  static void run(World& world);
};

// ---- guns
struct GunEventSystem { // handles the events queued on guns
  static void run(World& world);
};
struct GunFireDefaultSystem { // fires guns that do not need to charge
  static void run(World& world);
};
struct GunFireChargeSystem { // charges and fires guns of the fire mode Charge
  static void run(World& world);
};
struct GunReloadSystem { // reloads guns, and moves them along with their master
  static void run(World& world);
};

// ---- bullets
struct BulletCheckMasterSystem { // removes bullets whose shooter no longer exists
  static void run(World& world);
};
struct BulletDirectMoveSystem { // moves and turns bullets
  static void run(World& world);
};
struct BulletSplitSystem { // splits new bullets into several ones
  static void run(World& world);
};
struct BulletBehaviourTriggerSystem { // queues the behaviours whose trigger fires
  static void run(World& world);
};
struct BulletBehaviourActionSystem { // runs the queued behaviours
  static void run(World& world);
};
struct BulletHitSystem { // finds the creatures that bullets hit
  static void run(World& world);
};
struct BulletBombSystem { // explodes and removes bullets
  static void run(World& world);
};

// ---- buffs
struct BuffRemoveSystem { // ends expired buffs
  static void run(World& world);
};
struct BuffUpdateSystem { // starts, stacks and ends buffs
  static void run(World& world);
};

// ---- creatures
struct CreatureDebuffCdSystem { // counts down until debuffs can be applied again
  static void run(World& world);
};
struct CreatureEventProcessSystem { // handles the events queued on creatures
  static void run(World& world);
  // Distributes the summons of one circle that orbit their master (MonsterAroundMove) evenly around him.
  static void ResetSummonAroundAngle(World& world, Entity master, int circleId);
  // Distributes the summons of one circle that keep their place beside the master (MonsterMoveFollowMaster) evenly
  // around him.
  static void ResetSummonFollowAngle(World& world, Entity master, int circleId);
};
struct CreatureForceTargetSystem { // ends taunts
  static void run(World& world);
};
struct CreatureDisableHitForceSystem { // ends the immunity to knockback
  static void run(World& world);
};
struct CreatureDisableHurtSystem { // ends the immunity to damage
  static void run(World& world);
};
struct CreatureDisableMoveSystem { // lets stopped creatures move again
  static void run(World& world);
};
struct CreatureRepelSystem { // moves creatures that are knocked back
  static void run(World& world);
};
struct CreatureRepelCdSystem { // counts down until creatures can be knocked back again
  static void run(World& world);
};
struct CreatureDashEnterSystem { // starts the requested dashes
  static void run(World& world);
};
struct CreatureDashUpdateSystem { // moves dashing creatures
  static void run(World& world);
};
struct CreatureAttackerAbsorbSystem { // updates the force fields that pull enemies to their centre
  static void run(World& world);
};
struct CreatureAbsorbSystem { // moves the enemies that are being pulled
  static void run(World& world);
};
struct CreatureShieldRecoverySystem { // restores broken shields
  static void run(World& world);
};
struct CreatureShootSkillBulletSystem { // fires the delayed shots of skills
  static void run(World& world);
};
struct CreatureShootAllBulletSystem { // empties guns in all directions (skill action ShootAllBullet)
  static void run(World& world);
};
struct CreatureShootLaserSystem { // updates the lasers that skills fire
  static void run(World& world);
};
struct CreatureEntitiesDestroySystem { // removes destroyed buffs and skills from the creatures' lists
  static void run(World& world);
};

} // namespace Combat
