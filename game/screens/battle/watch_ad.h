// Rewarded ads in the windows of a battle.
#pragma once

#include "game/meta/shop/ad_system.h"
#include "game/ui/model/ui_object.h"

// Blocks the input of a window while it waits for an ad or for another window.
class InputLock {
public:
  explicit InputLock(const UIObject& window) : node_(window.root->node) { node_.setInteractive(false); }
  ~InputLock() { node_.setInteractive(true); }
  InputLock(const InputLock&) = delete;
  InputLock& operator=(const InputLock&) = delete;

private:
  engine::Node node_;
};

// Shows an ad. Returns whether the reward was earned and the window is still open.
engine::Task<bool> WatchAd(UIObject& window, EAdScene scene);
