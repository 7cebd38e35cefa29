// Systems of heroes and drops. world/schedule.cpp defines their order.
#pragma once

#include "game/combat/world/creature.h"

namespace Combat {

// ---- initialisation
struct SpawnLocalPlayerSystem { // creates the heroes of a new battle
  static void run(World& world);
};
struct PlayerInitialSystem { // adds the skills and views of new heroes, one frame after their creation
  static void run(World& world);
};

// ---- control
struct InputSystem {
  static void run(World& world);
};
struct PlayerMoveSystem {
  static void run(World& world);
};
struct PlayerAutoTargetSystem {
  static void run(World& world);
};
struct PlayerShootSystem { // controls when and in which direction the gun fires
  static void run(World& world);
  static void StopShoot(World& world, CreatureProperties& hero);
};

// ---- life
struct PlayerHitSystem {
  static void run(World& world);
};
struct PlayerDeadSystem {
  static void run(World& world);
};
struct PlayerReviveSystem {
  static void run(World& world);
};

// ---- pickups
struct PlayerPickupSystem { // applies the effects of collected items
  static void run(World& world);
};
struct PlayerPickupMagnetSystem {
  static void run(World& world);
};
struct PlayerPickupGunSystem { // ends a temporary gun
  static void run(World& world);
};
struct PlayerPickupSkillSystem { // ends a temporary skill
  static void run(World& world);
};

// ---- drops
struct DropItemPickupSystem { // removes expired items, and makes items near the hero fly to the hero
  static void run(World& world);
};
struct DropItemFlySystem { // moves items to the hero
  static void run(World& world);
};

// ---- stats for the UI
struct PlayerAttrCacheSystem {
  static void run(World& world);
};
struct PlayerDpsCalcSystem {
  static void run(World& world);
};

} // namespace Combat
