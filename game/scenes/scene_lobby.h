// The main city, which opens after the login and after each battle. Offers to resume an unfinished battle, grants
// unfinished purchases, and reopens the window of challenges if the player comes from one.
#pragma once

#include "engine/async/task.h"
#include "game/shell/scene_base.h"

struct SceneLobby : SceneBase, engine::SharedTaskOwner {
  // `from`: the challenge that has just ended; None after a mission or the login
  explicit SceneLobby(EChallengeType from) : endedChallenge_(from) {}

  void OnInit() override;
  void OnUpdate(float) override {}
  void OnLeave() override {}
  void OnEvent(const EventData&) override {}

  static bool TryPopupWindow(); // opens the store's rating dialog if it is due; returns whether it did

private:
  engine::Task<> Open();

  EChallengeType endedChallenge_; // the challenge that has just ended
};
