// The systems that bring monsters into the battle, lead them and take them out of it, by group and order of a frame.
#pragma once

#include "engine/ecs/world.h"

namespace Combat {
using namespace engine;

// ---- while the frame is set up: spawning

struct SpawnTimelineInitSystem { // expands the mission's timeline into spawn points, once
  static void run(World&);
};
struct SpawnDynamicSystem { // fills the field up when there are too few monsters
  static void run(World&);
};
struct SpawnMonsterSystem { // runs the spawn points
  static void run(World&);
};
struct SpawnMonsterDestroySystem { // counts deaths and ends spawn points
  static void run(World&);
};
struct MonsterInitialSystem { // bar, buffs, drops, skills and words of new monsters
  static void run(World&);
};

// ---- simulation

struct MonsterHatredSystem { // whom to go for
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

struct MonsterMoveSystem { // all ways of moving, those of the systems below among them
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

struct MonsterTeleportSystem { // puts stragglers back near the hero
  static void run(World&);
};
struct MonsterAttackSystem {
  static void run(World&);
};
struct MonsterDeadSystem { // makes a corpse
  static void run(World&);
};
struct MonsterBeforeDestroySystem { // lets the corpse drop what it has
  static void run(World&);
};
struct MonsterDelayDieSystem { // ends limited lives
  static void run(World&);
};
struct MonsterDestroySystem { // removes the corpse
  static void run(World&);
};

} // namespace Combat
