// Covers the whole screen from within a layer that keeps clear of notches.
#pragma once

#include "engine/scene/behaviour.h"
#include "game/shell/game_event.h"

struct UIScreenFit : engine::Behaviour, EventReceiver {
  // Written whenever the screen is laid out.
  static inline engine::vec2 FullSize{1080, 2160};
  static inline engine::vec2 FullAnchoredPos{0}; // of the layer within the screen

  void created() override;

private:
  void Fit();
};
