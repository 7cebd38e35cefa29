// App events for the social service through which the game is advertised: a few milestones, and what ads bring in.
// Before the service has started nothing is sent, and nothing is kept for later.
#pragma once

#include "engine/async/task.h"
#include "game/services/ports.h"

#include <string_view>

struct MetaSdk {
  static engine::Task<> Init();
  static void LogEvent(std::string_view eventName);
  static void LogAdRevenue(const AdEvent& paid);

private:
  static inline bool started_ = false;
};
