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
struct EffectDelayDestroySystem { // removes effects whose lifetime is over
  static void run(World& world);
};
struct AnimationDamageNumber { // moves and scales damage numbers
  static void run(World& world);
};
struct AnimationEntityFollow { // moves effects towards the entity that they follow
  static void run(World& world);
};
struct AnimationEntityRotate { // spins entities around their centre
  static void run(World& world);
};
struct AnimationEntityScale { // makes effects grow
  static void run(World& world);
};
struct AnimationEntityStretch { // stretches beams to their target
  static void run(World& world);
};
struct AnimationRotateSystem { // swings entities around a point
  static void run(World& world);
};

// ---- simulation: record changes for the views
struct HybridPlayerSystem { // records changes for the views of heroes
  static void run(World& world);
};
struct HybridMonsterSystem { // records changes for the views of monsters
  static void run(World& world);
};
struct HybridBulletSystem { // records changes for the views of bullets
  static void run(World& world);
};
struct HybridEffectSystem { // records changes for the views of effects
  static void run(World& world);
};
struct HybridDoodadSystem { // records changes for the views of areas and traps
  static void run(World& world);
};
struct HybridDropItemSystem { // records changes for the views of dropped items
  static void run(World& world);
};
struct HybridDamageNumberSystem { // records changes for the views of damage numbers
  static void run(World& world);
};
struct HybridProgressBarSystem { // records changes for the views of monsters' bars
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
struct EffectDestroyByUidSystem { // removes the effects whose removal DestroyEffectChild requests
  static void run(World& world);
};
struct EffectLinkSystem { // removes effects whose linked creature has died
  static void run(World& world);
};
struct CameraSystem {
  static void run(World& world);
};

} // namespace Combat
