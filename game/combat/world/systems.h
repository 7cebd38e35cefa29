// Systems of the battle's simulation. schedule.cpp defines their order.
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
struct MissionClearMonsterSystem { // kills small monsters when a boss appears and after a victory
  static void run(World& world);
};
struct MapGenerateSystem { // extends the map around the hero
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
  // Drop the experience and gold that a resumed fight had on the ground, scattered around `centre`.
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
struct CreatureDamageSystem { // applies all hits
  static void run(World& world);
};
struct CreatureCollisionDamageSystem { // damage by contact and auras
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
