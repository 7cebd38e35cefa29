// Starts the game behind the loading screen: tables, web service, accounts, sound, fonts, and then the lobby.
#pragma once

#include "engine/scene/behaviour.h"

struct StartUp : engine::Behaviour {
  void created() override;

private:
  engine::Task<> Init();
  engine::Task<> LoadTables();
};
