// The main city. Each time it opens it finishes what login or battle have left to do: it offers to go on with a fight
// that was broken off, or leads back to the challenge that has just been played.
#pragma once

#include "engine/async/task.h"
#include "game/shell/scene_base.h"

struct SceneLobby : SceneBase, engine::Shared {
  explicit SceneLobby(EChallengeType from) : from_(from) {} // the battle that the player comes from; None: the login

  void OnInit() override;
  void OnUpdate(float) override {}
  void OnLeave() override {}
  void OnEvent(const EventData&) override {}

  static bool TryPopupWindow(); // whether one came up

private:
  engine::Task<> Open();

  EChallengeType from_;
};
