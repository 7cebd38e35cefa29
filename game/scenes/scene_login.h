// The first scene, behind the loading screen. Queries the web service and loads the player's record. Then new players
// start their first battle, and others enter the city.
#pragma once

#include "engine/async/task.h"
#include "game/shell/scene_base.h"

struct SceneLogin : SceneBase, engine::SharedTaskOwner {
  static inline bool loginFlag = false; // true from the login until the main city has opened

  void OnInit() override;
  void OnUpdate(float) override {}
  void OnLeave() override {}
  void OnEvent(const EventData&) override {}

  // Signs in to the platform's games service, and reports scores and achievements that it may have missed.
  static engine::Task<> LoginSdk();

private:
  engine::Task<> Login();
};
