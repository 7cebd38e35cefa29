// The systems between the simulation and what is seen; schedule.cpp tells when each of them runs.
#pragma once

#include "engine/ecs/world.h"

namespace Combat {
using namespace engine;

// ---- initialisation
struct HybridLinkSystem { // new entities get their views
  static void run(World& world);
};

// ---- simulation
struct CreatureDamageNumberSystem { // gives numbers their style
  static void run(World& world);
};
struct EffectAutoForwardSystem {
  static void run(World& world);
};
struct EffectDelayDestroySystem {
  static void run(World& world);
};
struct AnimationDamageNumber {
  static void run(World& world);
};
struct AnimationEntityFollow {
  static void run(World& world);
};
struct AnimationEntityRotate {
  static void run(World& world);
};
struct AnimationEntityScale {
  static void run(World& world);
};
struct AnimationEntityStretch {
  static void run(World& world);
};
struct AnimationRotateSystem {
  static void run(World& world);
};

// ---- late: what has changed goes to the views
struct HybridPlayerSystem {
  static void run(World& world);
};
struct HybridMonsterSystem {
  static void run(World& world);
};
struct HybridBulletSystem {
  static void run(World& world);
};
struct HybridEffectSystem {
  static void run(World& world);
};
struct HybridDoodadSystem {
  static void run(World& world);
};
struct HybridDropItemSystem {
  static void run(World& world);
};
struct HybridDamageNumberSystem {
  static void run(World& world);
};
struct HybridProgressBarSystem {
  static void run(World& world);
};
struct HybridCommonSystem { // what happened to them, and the views of those that are gone
  static void run(World& world);
};
struct ViewObjectMgrSystem { // tells the views
  static void run(World& world);
};

// ---- late, after the views
struct InitFailedSystem { // the lobby leads back to the city
  static void run(World& world);
};
struct UISystem { // the only place where battle and screens meet
  static void run(World& world);
};
struct EffectDestroyByUidSystem {
  static void run(World& world);
};
struct EffectLinkSystem {
  static void run(World& world);
};
struct CameraSystem {
  static void run(World& world);
};

} // namespace Combat
