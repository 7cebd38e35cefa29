// The first scene, behind the loading screen: asks the web service what it has to say and finds the player's record.
#pragma once

#include "engine/async/task.h"
#include "game/shell/scene_base.h"

struct SceneLogin : SceneBase {
  void OnInit() override;
  void OnUpdate(float) override {}
  void OnLeave() override {}
  void OnEvent(const EventData&) override {}

private:
  engine::Task<> Login();
};
