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
struct InputSystem { // reads the move stick, or keyboard and mouse
  static void run(World& world);
};
struct PlayerMoveSystem { // moves the heroes
  static void run(World& world);
};
struct PlayerAutoTargetSystem { // chooses the targets of automatic aim
  static void run(World& world);
};
struct PlayerShootSystem { // controls when and in which direction the gun fires
  static void run(World& world);
  static void StopShoot(World& world, CreatureProperties& hero);
};

// ---- life
struct PlayerHitSystem { // reacts to hits on heroes: sound, effect, knockback
  static void run(World& world);
};
struct PlayerDeadSystem { // handles the death of heroes
  static void run(World& world);
};
struct PlayerReviveSystem { // revives dead heroes
  static void run(World& world);
};

// ---- pickups
struct PlayerPickupSystem { // applies the effects of collected items
  static void run(World& world);
};
struct PlayerPickupMagnetSystem { // makes items in the magnet's radius fly to the hero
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
struct PlayerAttrCacheSystem { // updates PlayerAttrCache and PlayerSummonAttrCache
  static void run(World& world);
};
struct PlayerDpsCalcSystem { // adds new damage to DpsTotalDamage
  static void run(World& world);
};

} // namespace Combat
