// Covers the whole screen from within a layer that keeps clear of notches.
#pragma once

#include "engine/scene/behaviour.h"
#include "game/shell/game_event.h"

struct UIScreenFit : engine::Behaviour, EventReceiver {
  void created() override;

private:
  void Fit();
};
