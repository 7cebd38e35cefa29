// Script for buttons that give something for an ad: its icon shows whether the player has to watch one.
#pragma once

#include "engine/scene/behaviour.h"
#include "game/shell/game_event.h"

struct UIButtonAd : engine::Behaviour, EventReceiver {
  void created() override;

private:
  void Show();
};
