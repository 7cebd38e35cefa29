// The player's permission for ad tracking. So far, the game never asks for it. A phone build has to implement these
// placeholders.
#pragma once

#include "engine/async/task.h"

struct IDFAHelper {
  static engine::Task<bool> ProcessIDFA() { co_return true; } // asks for the permission, once
  static bool ATTrackingStatusOK() { return true; }           // returns the player's answer
};
