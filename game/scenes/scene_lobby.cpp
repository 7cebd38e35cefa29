#include "game/scenes/scene_lobby.h"

#include "game/shell/game_init.h"
#include "game/shell/ui_sound.h"

void SceneLobby::OnInit() { Open(); }

engine::Task<> SceneLobby::Open() {
  UISound::PlayBgm(EUISound::CityBgm);
  GameInit::Fadeout();
  co_return;
}

bool SceneLobby::TryPopupWindow() { return false; }
