// The game's log lines. Errors and exceptions also go out as reports, so that faults on players' devices are heard of.
#pragma once

#include "engine/base/log.h"

#include <exception>
#include <functional>
#include <string_view>

struct Dbg {
  static inline bool ShowDbg = true; // the developers' overlay with its full panel

  static void Log(std::string_view text) { engine::log(engine::Log::Info, text); }
  static void LogWarning(std::string_view text) { engine::log(engine::Log::Warning, text); }
  static void LogError(std::string_view text);
  static void LogErrorOnce(std::string_view text); // the same line once a run
  static void LogException(std::exception_ptr error);

  // Where reports go, from any thread. A reporter writes no lines through Dbg.
  using Reporter = std::function<void(std::string_view)>;
  static void SetReporter(Reporter reporter);
};
