// The host of a battle's scene: while its node is shown, the one battle of the game runs.
//
//   DataTransfer::Params = ...;                 // what to play
//   openScene("Scenes/FightScene");             // from the next frame on it runs
//   closeScene();                               // and nothing of it is left
#pragma once

#include "engine/ecs/world.h"
#include "engine/scene/behaviour.h"

namespace Combat {
using namespace engine;

// The configuration stays in it from the first battle on.
World& BattleWorld();

struct Fight : Behaviour {
  static Ref<Fight> Inst(); // none without a battle
  static int GetFps();      // of the last full second; 0 before, and without a battle
  static bool IsLowEndDevice();
  // Off: nobody watches, and only those get views whose acts the battle waits for.
  static inline bool ShowAllViews = true;

  void created() override;
  void update(float) override;
  void destroyed() override;

private:
  Stamp startStamp_; // what is younger belongs to this battle
  int frameCount_ = 0;
  float deltaTime_ = 0, fps_ = 0;
};

} // namespace Combat
