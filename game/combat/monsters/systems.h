// Systems that create, move and remove monsters, in the order in which they run.
#pragma once

#include "engine/ecs/world.h"

namespace Combat {
using namespace engine;

// ---- initialisation phase: spawning

struct SpawnTimelineInitSystem { // converts the mission's timeline to spawn points when the battle starts
  static void run(World&);
};
struct SpawnDynamicSystem { // adds monsters when there are too few
  static void run(World&);
};
struct SpawnMonsterSystem { // lets the spawn points create their monsters
  static void run(World&);
};
struct SpawnMonsterDestroySystem { // removes spawn points whose monsters are all dead
  static void run(World&);
};
struct MonsterInitialSystem { // gives new monsters their health bar, buffs, drops, skills and affixes
  static void run(World&);
};

// ---- simulation

struct MonsterHatredSystem { // chooses the targets of monsters
  static void run(World&);
};
struct MonsterHitSystem { // starts the reaction to a hit: flash, shake and squash
  static void run(World&);
};
struct MonsterUpdateBlendSystem { // fades the reaction to a hit
  static void run(World&);
};
struct MonsterHudSyncSystem { // moves the health bars along with their monsters
  static void run(World&);
};

struct MonsterMoveSystem { // moves all monsters: runs the following systems, one for each move mode
  static void run(World&);
};
struct MonsterMoveDirectSystem { // moves monsters straight to their target
  static void run(World&);
};
struct MonsterMoveKeepDistSystem { // moves monsters around their target at a fixed distance
  static void run(World&);
};
struct MonsterMovePatrolDirSystem { // moves monsters a fixed distance towards their target
  static void run(World&);
};
struct MonsterMoveAroundSystem { // moves summons around their master
  static void run(World&);
};
struct MonsterMoveFollowMasterSystem { // keeps summons beside their master
  static void run(World&);
};
struct MonsterMoveRandomEnemySystem { // moves summons from one random enemy to the next
  static void run(World&);
};
struct MonsterMove_ToCenter { // moves formations to their centre
  static void run(World&);
};
struct MonsterMovePatrolLRSystem { // moves monsters left and right across their target
  static void run(World&);
};

struct MonsterTeleportSystem { // moves monsters that are too far away back to the hero
  static void run(World&);
};
struct MonsterAttackSystem {
  static void run(World&);
};
struct MonsterDeadSystem { // turns a dying monster into a corpse
  static void run(World&);
};
struct MonsterBeforeDestroySystem { // creates a monster's drops when its death animation has ended
  static void run(World&);
};
struct MonsterDelayDieSystem { // kills monsters whose lifetime is over
  static void run(World&);
};
struct MonsterDestroySystem { // removes corpses
  static void run(World&);
};

} // namespace Combat
