// Systems that connect the simulation with its views and with the screens. schedule.cpp defines their order.
#pragma once

#include "engine/ecs/world.h"

namespace Combat {
using namespace engine;

// ---- initialisation
struct HybridLinkSystem { // creates the views of new entities
  static void run(World& world);
};

// ---- simulation
struct CreatureDamageNumberSystem { // chooses the style of damage numbers
  static void run(World& world);
};
struct EffectAutoForwardSystem { // flips effects together with their creature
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
struct AnimationEntityRotate { // spins entities around their centre
  static void run(World& world);
};
struct AnimationEntityScale {
  static void run(World& world);
};
struct AnimationEntityStretch {
  static void run(World& world);
};
struct AnimationRotateSystem { // swings entities around a point
  static void run(World& world);
};

// ---- simulation: record changes for the views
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
struct HybridCommonSystem { // records events, and returns the views of destroyed entities to their pool
  static void run(World& world);
};
struct ViewObjectMgrSystem { // applies the recorded changes to the views
  static void run(World& world);
};

// ---- simulation: after the views
struct InitFailedSystem { // reports to the lobby that the battle can't start
  static void run(World& world);
};
struct UISystem { // exchanges commands and data with the screens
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
