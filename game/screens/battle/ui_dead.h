// Offers to revive the hero: free in early missions, later for watching an ad.
#pragma once

#include "game/ui/model/ui_object.h"

struct SceneFight;

struct UIDead : UIObject {
  // Returns whether the player revives the hero. `leftCount` is the number of revives left in this battle.
  static Task<bool> Show(const std::shared_ptr<SceneFight>& fight, int leftCount);

  void Bind() override {}
  void OnAwake(const std::shared_ptr<SceneFight>& fight, int leftCount, const CompletionSource<bool>& result);

private:
  Task<> WatchAdForRevive(engine::Handler<> onWatched);
};
