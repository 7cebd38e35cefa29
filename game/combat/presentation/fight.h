// Root script of a battle's scene. While its node is active, the game's only battle runs.
//
//   DataTransfer::Params = ...;                 // parameters of the battle
//   openScene("Scenes/FightScene");             // the battle starts in the next frame
//   closeScene();                               // ends it and removes all of its entities
#pragma once

#include "engine/ecs/world.h"
#include "engine/scene/behaviour.h"

namespace Combat {
using namespace engine;

// Returns the world in which all battles run. It keeps the configuration tables between battles.
World& BattleWorld();

struct Fight : Behaviour {
  static Ref<Fight> Inst(); // null without a battle
  static int GetFps();      // frames in the last full second; 0 in the first second and without a battle
  static bool IsLowEndDevice();
  // Set to false for simulated battles without a window. Then only heroes and monsters get views, because game rules
  // wait for their animations.
  static inline bool ShowAllViews = true;

  void created() override;
  void update(float) override;
  void destroyed() override;

private:
  CreationStamp startStamp_; // start of the battle; entities created later belong to it
  int frameCount_ = 0;
  float deltaTime_ = 0, fps_ = 0;
};

} // namespace Combat
