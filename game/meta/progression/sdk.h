// The platform's games service: ranking lists and achievements. Without a sign-in there it does nothing, and nobody
// waits long for an answer.
#pragma once

#include "engine/async/task.h"
#include "engine/base/fields.h"

#include <cstdint>
#include <optional>
#include <string>

enum class ESdkPlatform : int { None, GooglePlayGame, AppleGameCenter };
NAMES(ESdkPlatform, None, GooglePlayGame, AppleGameCenter)

namespace Lobby {

struct Sdk {
  static ESdkPlatform Platform();       // where somebody has signed in
  static engine::Task<bool> TryLogin(); // whether somebody has

  static void SetAchievement(int achievementId);
  static void ReportScore(const std::string& rankName, int64_t score);
  static engine::Task<> OpenRank(std::string rankName); // the platform's own screen
  struct RankInfoData {
    std::string rank, score; // "/" for no place yet
  };
  static engine::Task<std::optional<RankInfoData>> GetMyRankInfo(std::string rankName);
};

} // namespace Lobby
