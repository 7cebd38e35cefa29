// Script of a button that rewards the player for watching an ad. The button's icon shows whether he has to watch one.
#pragma once

#include "engine/scene/behaviour.h"
#include "game/shell/game_event.h"

struct UIButtonAd : engine::Behaviour, EventReceiver {
  void created() override;

private:
  void Show();
};
