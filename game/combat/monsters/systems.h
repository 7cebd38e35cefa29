// Systems that create, move and remove monsters, in the order in which they run.
#pragma once

#include "engine/ecs/world.h"

namespace Combat {
using namespace engine;

// ---- initialisation phase: spawning

struct SpawnTimelineInitSystem { // expands the mission's timeline into spawn points, once
  static void run(World&);
};
struct SpawnDynamicSystem { // adds monsters when there are too few
  static void run(World&);
};
struct SpawnMonsterSystem { // runs the spawn points
  static void run(World&);
};
struct SpawnMonsterDestroySystem { // counts deaths and ends spawn points
  static void run(World&);
};
struct MonsterInitialSystem { // sets up bar, buffs, drops, skills and affix words of new monsters
  static void run(World&);
};

// ---- simulation

struct MonsterHatredSystem { // chooses the targets of monsters
  static void run(World&);
};
struct MonsterHitSystem {
  static void run(World&);
};
struct MonsterUpdateBlendSystem {
  static void run(World&);
};
struct MonsterHudSyncSystem {
  static void run(World&);
};

struct MonsterMoveSystem { // runs all move modes, including the systems below
  static void run(World&);
};
struct MonsterMoveDirectSystem {
  static void run(World&);
};
struct MonsterMoveKeepDistSystem {
  static void run(World&);
};
struct MonsterMovePatrolDirSystem {
  static void run(World&);
};
struct MonsterMoveAroundSystem {
  static void run(World&);
};
struct MonsterMoveFollowMasterSystem {
  static void run(World&);
};
struct MonsterMoveRandomEnemySystem {
  static void run(World&);
};
struct MonsterMove_ToCenter {
  static void run(World&);
};
struct MonsterMovePatrolLRSystem {
  static void run(World&);
};

struct MonsterTeleportSystem { // moves monsters that fell behind back near the hero
  static void run(World&);
};
struct MonsterAttackSystem {
  static void run(World&);
};
struct MonsterDeadSystem { // turns a dying monster into a corpse
  static void run(World&);
};
struct MonsterBeforeDestroySystem { // creates the drops of the corpse
  static void run(World&);
};
struct MonsterDelayDieSystem { // kills monsters whose lifetime is over
  static void run(World&);
};
struct MonsterDestroySystem { // removes the corpse
  static void run(World&);
};

} // namespace Combat
