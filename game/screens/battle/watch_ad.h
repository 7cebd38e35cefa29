// Videos for what the battle's windows give.
#pragma once

#include "game/meta/shop/ad_system.h"
#include "game/ui/model/ui_object.h"

// A window that waits for an ad or for another window is deaf meanwhile: nothing else is taken, and nobody closes it.
class InputLock {
public:
  explicit InputLock(const UIObject& window) : node_(window.root->node) { node_.setInteractive(false); }
  ~InputLock() { node_.setInteractive(true); }
  InputLock(const InputLock&) = delete;
  InputLock& operator=(const InputLock&) = delete;

private:
  engine::Node node_;
};

// Whether it has earned the reward, and the window is still there to give it.
engine::Task<bool> WatchAd(UIObject& window, EAdScene scene);
