// The first scene, behind the loading screen: asks the web service what it has to say, finds the player's record, and
// leads a newcomer straight into his first battle and everybody else into the city.
#pragma once

#include "engine/async/task.h"
#include "game/shell/scene_base.h"

struct SceneLogin : SceneBase, engine::SharedTaskOwner {
  static inline bool loginFlag = false; // somebody has just logged in: the city has still to greet him

  void OnInit() override;
  void OnUpdate(float) override {}
  void OnLeave() override {}
  void OnEvent(const EventData&) override {}

  // Signs in to the platform's games service and tells it what was achieved without it.
  static engine::Task<> LoginSdk();

private:
  engine::Task<> Login();
};
