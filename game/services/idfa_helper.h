// The player's permission for ad tracking. A phone build has to implement these placeholders; the game never asks yet.
#pragma once

#include "engine/async/task.h"

struct IDFAHelper {
  static engine::Task<bool> ProcessIDFA() { co_return true; } // asks for the permission, once
  static bool ATTrackingStatusOK() { return true; }           // returns the player's answer
};
