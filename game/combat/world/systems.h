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
struct GlobalPauseSystem { // advances the battle clock and pauses the battle or only the monsters
  static void run(World& world);
};
struct MissionEndSystem { // detects the victory and collects the drops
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
struct FactoryMainThreadSystem { // plays sounds, shakes the camera and lets the phone vibrate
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
  // Drop the experience and gold that were on the ground when a resumed fight was saved, scattered around `centre`.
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
struct CreatureCollisionDamageSystem { // deals damage by contact and by auras
  static void run(World& world);
};
struct CreatureCollisionDamageCDSystem { // ends the immunity that follows contact damage
  static void run(World& world);
};
struct CreatureDotActionSystem { // applies skill actions that modify damage-over-time effects
  static void run(World& world);
};
struct CreatureDotDamageSystem { // deals damage over time
  static void run(World& world);
};
struct CreatureHitEffectControlSystem { // limits the number of hit effects on a creature
  static void run(World& world);
};
struct EntityDestroySystem { // destroys the entities passed to RequestDestroy
  static void run(World& world);
};

} // namespace Combat
