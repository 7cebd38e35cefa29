// On a button that gives something for an ad: its icon says whether there will be one.
#pragma once

#include "engine/scene/behaviour.h"
#include "game/shell/game_event.h"

struct UIButtonAd : engine::Behaviour, EventReceiver {
  void created() override;

private:
  void Show();
};
