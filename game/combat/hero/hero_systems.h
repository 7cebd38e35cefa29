// The systems of heroes and drops; world/schedule.cpp tells when each of them runs.
#pragma once

#include "game/combat/world/creature.h"

namespace Combat {

// ---- initialisation
struct SpawnLocalPlayerSystem { // the heroes of a new battle
  static void run(World& world);
};
struct PlayerInitialSystem { // what they need one frame later: skills from the lobby, a view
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
struct PlayerShootSystem { // tells the gun when and where to fire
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
struct PlayerPickupSystem { // what the items do that have arrived
  static void run(World& world);
};
struct PlayerPickupMagnetSystem {
  static void run(World& world);
};
struct PlayerPickupGunSystem { // a found gun is lent
  static void run(World& world);
};
struct PlayerPickupSkillSystem { // and so is a found skill
  static void run(World& world);
};

// ---- drops
struct DropItemPickupSystem { // items on the ground
  static void run(World& world);
};
struct DropItemFlySystem { // items on their way to the hero
  static void run(World& world);
};

// ---- figures for the screens
struct PlayerAttrCacheSystem {
  static void run(World& world);
};
struct PlayerDpsCalcSystem {
  static void run(World& world);
};

} // namespace Combat
