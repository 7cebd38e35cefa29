// The hero has fallen asleep in the street, and may be woken: for free on early nights, later for a video.
#pragma once

#include "game/ui/model/ui_object.h"

struct SceneFight;

struct UIDead : UIObject {
  // Whether he gets up again. He can so often in this fight.
  static Task<bool> Show(const std::shared_ptr<SceneFight>& fight, int leftCount);

  void Bind() override {}
  void OnAwake(const std::shared_ptr<SceneFight>& fight, int leftCount, const CompletionSource<bool>& back);

private:
  Task<> WatchForRevive(engine::Handler<> onWatched);
};
