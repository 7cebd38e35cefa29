// The battle rests as long as anybody has a reason for it.
#pragma once

#include <string>
#include <string_view>
#include <vector>

struct PauseHelper {
  static void Pause(std::string_view from);
  static void UnPause(std::string_view from);
  static void ResetPause();
  static bool isPausing() { return !pauseData.empty(); }
  static bool inPause(std::string_view from);

private:
  static inline std::vector<std::string> pauseData;
};

// Holds a reason for as long as it lives.
class PauseReason {
public:
  explicit PauseReason(std::string_view from) : from_(from) { PauseHelper::Pause(from); }
  ~PauseReason() { PauseHelper::UnPause(from_); }
  PauseReason(const PauseReason&) = delete;

private:
  std::string_view from_; // a literal
};
