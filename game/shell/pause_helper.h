// Pauses the battle as long as at least one reason is active.
#pragma once

#include <string>
#include <string_view>
#include <vector>

struct PauseHelper {
  static void Pause(std::string_view reason);
  static void UnPause(std::string_view reason);
  static void ResetPause(); // removes all reasons
  static bool isPausing() { return !pauseData.empty(); }
  static bool inPause(std::string_view reason); // whether this reason is active

private:
  static inline std::vector<std::string> pauseData; // the active reasons
};

// Keeps a pause reason active until destroyed.
class ScopedPause {
public:
  explicit ScopedPause(std::string_view reason) : reason_(reason) { PauseHelper::Pause(reason); }
  ~ScopedPause() { PauseHelper::UnPause(reason_); }
  ScopedPause(const ScopedPause&) = delete;

private:
  std::string_view reason_; // must be a string literal
};
