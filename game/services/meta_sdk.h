// Sends app events to the social network that advertises the game: milestones and ad revenue. Events before the end of
// Init are dropped.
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
