// The platform's games service: ranking lists and achievements. Without a sign-in there it does nothing.
#pragma once

#include "engine/async/task.h"

#include <cstdint>
#include <optional>
#include <string>

namespace Lobby {

struct Sdk {
  static void SetAchievement(int achievementId);
  static engine::Task<bool> TryLogin(); // whether somebody has signed in
  static void ReportScore(const std::string& rankName, int64_t score);

  static engine::Task<> OpenRank(std::string rankName); // the platform's own screen
  struct RankInfoData {
    std::string rank, score; // "/" for no place yet
  };
  static engine::Task<std::optional<RankInfoData>> GetMyRankInfo(std::string rankName);
};

} // namespace Lobby
