// Whether the player lets advertisers follow him. Nobody is asked yet: a phone build that goes to a store asks here.
#pragma once

#include "engine/async/task.h"

struct IDFAHelper {
  static engine::Task<bool> ProcessIDFA() { co_return true; } // asks him, if he has not been asked
  static bool ATTrackingStatusOK() { return true; }           // what he has said
};
