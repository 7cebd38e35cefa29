// The game's log. Errors and exceptions are also sent to a reporter, so that developers learn of faults on players'
// devices.
#pragma once

#include "engine/base/log.h"

#include <exception>
#include <functional>
#include <string_view>

struct Dbg {
  static inline bool ShowDbg = true; // shows the full panel of the developers' overlay

  static void Log(std::string_view text) { engine::log(engine::Log::Info, text); }
  static void LogWarning(std::string_view text) { engine::log(engine::Log::Warning, text); }
  static void LogError(std::string_view text);
  static void LogErrorOnce(std::string_view text); // logs each text only once per run
  static void LogException(std::exception_ptr error);

  // Receives each logged error and exception, on any thread. It must not log through Dbg itself.
  using Reporter = std::function<void(std::string_view)>;
  static void SetReporter(Reporter reporter);
};
