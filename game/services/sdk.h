// The platform's games service: ranking lists and achievements. Without a sign-in there it does nothing.
#pragma once

#include <cstdint>
#include <string>

namespace Lobby {

struct Sdk {
  static void SetAchievement(int achievementId);
  static void ReportScore(const std::string& rankName, int64_t score);
};

} // namespace Lobby
