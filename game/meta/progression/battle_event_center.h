// What the lobby tells the running battle.
#pragma once

#include "game/shell/data_transfer.h"

struct BattleEventCenter {
  static void Pause() { Send({.Command = EEventCommand::Pause}); }
  static void UnPause() { Send({.Command = EEventCommand::Unpause}); }
  static void ChangeSetting(); // the battle takes the player's settings again

private:
  static void Send(const EventData& event) { DataTransfer::ToBattleEvents.push_back(event); }
};
