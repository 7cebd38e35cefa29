// The systems of the battle's world; schedule.cpp tells when each of them runs.
#pragma once

#include "engine/base/types.h"
#include "engine/ecs/world.h"

struct SceneDeploy;

namespace Combat {
using namespace engine;
struct MapProperties;

// ---- initialisation
struct GlobalInitialSystem { // sets the battle up
  static void run(World& world);
};
struct GlobalPauseSystem { // clock, pause and monster freeze
  static void run(World& world);
};
struct MissionEndSystem {
  static void run(World& world);
};
struct MissionClearMonsterSystem { // small monsters make room for a boss
  static void run(World& world);
};
struct MapGenerateSystem { // the map grows round the hero
  static void run(World& world);
  static MapProperties CreateMap(const SceneDeploy& scene);
};

// ---- initialisation: the factories
struct FactoryBuffSystem {
  static void run(World& world);
};
struct FactoryMainThreadSystem { // sounds, camera shakes, vibration
  static void run(World& world);
};
struct FactorySkillSystem {
  static void run(World& world);
};
struct FactoryMonsterSystem {
  static void run(World& world);
};
struct FactoryDropItemSystem {
  static void run(World& world);
  // What a resumed fight had left on the ground, scattered round a point.
  static void DropStartExp(World& world, vec3 centre);
  static void DropStartGold(World& world, vec3 centre);
};
struct FactoryBulletSystem {
  static void run(World& world);
};
struct FactoryDoodadSystem {
  static void run(World& world);
};
struct FactoryEffectSystem {
  static void run(World& world);
};
struct FactoryDamageNumberSystem {
  static void run(World& world);
};

// ---- simulation
struct CreatureDamageSystem { // all damage arrives here
  static void run(World& world);
};
struct CreatureCollisionDamageSystem { // by touch and auras
  static void run(World& world);
};
struct CreatureCollisionDamageCDSystem {
  static void run(World& world);
};
struct CreatureDotActionSystem {
  static void run(World& world);
};
struct CreatureDotDamageSystem {
  static void run(World& world);
};
struct CreatureHitEffectControlSystem {
  static void run(World& world);
};
struct EntityDestroySystem {
  static void run(World& world);
};

} // namespace Combat
