// The platform's games service: ranking lists and achievements. Does nothing unless the player is signed in there.
// Calls time out after a few seconds.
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
  static ESdkPlatform Platform();       // None if the player is not signed in
  static engine::Task<bool> TryLogin(); // signs in if necessary; false on failure

  static void SetAchievement(int achievementId); // reports a finished achievement
  static void ReportScore(const std::string& rankName, int64_t score);
  static engine::Task<> OpenRank(std::string rankName); // opens the platform's own screen
  struct RankInfoData {
    std::string rank, score; // the rank is "/" if there is none yet
  };
  static engine::Task<std::optional<RankInfoData>> GetMyRankInfo(std::string rankName);
};

} // namespace Lobby
