// The main city. Each time it opens it finishes what login or battle have left to do, offers to go on with a battle
// that was broken off, and leads back to the challenges when the player comes from one.
#pragma once

#include "engine/async/task.h"
#include "game/shell/scene_base.h"

struct SceneLobby : SceneBase, engine::SharedTaskOwner {
  explicit SceneLobby(EChallengeType from) : from_(from) {} // the battle that has ended; None: a mission, or the login

  void OnInit() override;
  void OnUpdate(float) override {}
  void OnLeave() override {}
  void OnEvent(const EventData&) override {}

  static bool TryPopupWindow(); // whether one came up

private:
  engine::Task<> Open();

  EChallengeType from_;
};
