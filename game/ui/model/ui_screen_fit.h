// Extends its node over the whole screen, although its layer leaves out notches.
#pragma once

#include "engine/scene/behaviour.h"
#include "game/shell/game_event.h"

struct UIScreenFit : engine::Behaviour, EventReceiver {
  void created() override;

private:
  void Fit();
};
