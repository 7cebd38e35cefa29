// Makes its node fill the whole screen, including the areas beside notches, which its layer leaves out.
#pragma once

#include "engine/scene/behaviour.h"
#include "game/shell/game_event.h"

struct UIScreenFit : engine::Behaviour, EventReceiver {
  void created() override;

private:
  void Fit();
};
