// Accounts of the player, and events and reports about the game.
#pragma once

#include "engine/async/task.h"

struct FirebaseTools {
  static engine::Task<bool> InitRoutine(); // whether accounts can be used
};
