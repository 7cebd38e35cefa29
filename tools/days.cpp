// Simulates players who play half an hour a day and buy nothing, with the game's own rules and tables. Prints one line
// per day with their average progress, which shows whether prices and rewards are balanced. Battles are not played, but
// decided by the win rates in tools/days/rates.txt, which come from tools/battle/measure.
//
//   days [--days 120] [--players 8] [--expected true] [--tables FOLDER]
//
// With --expected, prints instead how strong the players are at their first attempt at each mission, for
// tools/battle/measure.
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/device/device.h"
#include "game/shell/local_storage.h"
#include "game/shell/x_resource.h"
#include "tools/days/player.h"

#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <map>

using namespace engine;

namespace {

constexpr int kMissionsPerDifficulty = 20;

std::string missionName(float passedMissions) {
  const int missionCount = static_cast<int>(passedMissions + 0.5f);
  if (missionCount <= kMissionsPerDifficulty) return formatText("{0}", missionCount);
  return missionCount <= 2 * kMissionsPerDifficulty ? formatText("Hard {0}", missionCount - kMissionsPerDifficulty)
                                                    : formatText("Evil {0}", missionCount - 2 * kMissionsPerDifficulty);
}

// Returns the longest time in which no new mission was passed, in days, until all missions of the easiest difficulty
// are passed.
int longestStall(const std::vector<DayReport>& days) {
  int longest = 0, daysWithoutProgress = 0, previousMissions = 0;
  for (const DayReport& day : days) {
    if (previousMissions >= kMissionsPerDifficulty) break;
    daysWithoutProgress = day.passedMissions > previousMissions ? 0 : daysWithoutProgress + 1;
    longest = std::max(longest, daysWithoutProgress);
    previousMissions = day.passedMissions;
  }
  return longest;
}

void printDays(const std::vector<std::vector<DayReport>>& reports) {
  std::puts("day  night    hero  stars  gun  talents  damage    gold  diamonds  level");
  for (std::size_t day = 0; day < reports[0].size(); ++day) {
    const auto mean = [&](auto DayReport::*statistic) {
      float sum = 0;
      for (const auto& playerDays : reports) sum += static_cast<float>(playerDays[day].*statistic);
      return sum / static_cast<float>(reports.size());
    };
    std::printf("%3zu  %-8s %4.0f  %5.1f  %3.0f  %7.0f  %6.1f  %6.0f  %8.0f  %5.0f\n", day + 1,
                missionName(mean(&DayReport::passedMissions)).c_str(), mean(&DayReport::heroLevel),
                mean(&DayReport::heroStar), mean(&DayReport::gunLevel), mean(&DayReport::talents),
                mean(&DayReport::damage), mean(&DayReport::gold), mean(&DayReport::diamonds),
                mean(&DayReport::roleLevel));
  }
  std::printf("longest time without a new night before night 20 is passed, in days, for each player:");
  for (const auto& playerDays : reports) std::printf(" %d", longestStall(playerDays));
  std::puts("");
}

using FirstTries = std::map<std::pair<EDifficult, int>, std::vector<FirstTry>>;

// Prints one line per mission: mission, difficulty, strength and stars of the hero, day, and the share of players who
// won the first attempt.
void printExpected(const FirstTries& missions) {
  for (const auto& [mission, tries] : missions) {
    float damage = 0, star = 0, day = 0, won = 0;
    for (const FirstTry& attempt : tries) {
      const float share = 1 / static_cast<float>(tries.size());
      damage += attempt.damage * share, star += static_cast<float>(attempt.heroStar) * share;
      day += static_cast<float>(attempt.day) * share, won += attempt.won ? share : 0;
    }
    std::printf("%d\t%d\t%.2f\t%.0f\t%.0f\t%.2f\n", mission.second, static_cast<int>(mission.first), damage, star, day,
                won);
  }
}

} // namespace

int main(int argc, char** argv) {
  std::map<std::string, std::string> optionValues{
      {"--days", "120"}, {"--players", "8"}, {"--expected", ""}, {"--tables", "content/tables"}};
  for (int i = 1; i < argc; i += 2) {
    const auto option = optionValues.find(argv[i]);
    if (option == optionValues.end() || i + 1 == argc) {
      std::fprintf(stderr, "Unknown option, or its value is missing: %s\n", argv[i]);
      return 2;
    }
    option->second = argv[i + 1];
  }
  const int days = parseInt(optionValues["--days"]).value_or(0),
            players = parseInt(optionValues["--players"]).value_or(0);
  if (days <= 0 || players <= 0) return std::fputs("--days and --players must be above 0.\n", stderr), 2;

  logToConsole(getenv("LOUD"));
  const auto folder = std::filesystem::temp_directory_path() / formatText("vantor-days-{0}", getpid());
  std::filesystem::create_directories(folder);
  const std::string problem =
      device().open({.backEnd = BackEnd::Null, .contentFolder = "build/content", .playerFolder = folder});
  LocalStorage::SetFolder((folder / "localstorage").string());
  int exitCode = 0;
  if (!problem.empty() || !XResource::CacheTableFolder(optionValues["--tables"])) {
    std::fprintf(stderr, "%s\n", problem.empty() ? "The folder of --tables has no tables." : problem.c_str());
    exitCode = 2;
  } else {
    const WinRates rates("tools/days/rates.txt");
    std::vector<std::vector<DayReport>> reports;
    FirstTries tries;
    for (int seed = 1; seed <= players; ++seed) {
      SimulatedPlayer player(rates, static_cast<uint32_t>(seed));
      auto& playerDays = reports.emplace_back();
      for (int day = 0; day < days; ++day) playerDays.push_back(player.playDay());
      for (const auto& [mission, first] : player.firstTries()) tries[mission].push_back(first);
    }
    optionValues["--expected"].empty() ? printDays(reports) : printExpected(tries);
  }
  LocalStorage::Clear(); // discards pending writes to the folder
  std::filesystem::remove_all(folder);
  return exitCode;
}
