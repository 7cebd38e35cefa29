// Lets a bot play one battle as fast as possible, and prints the result as one line of JSON.
//
//   battle [--window|--play] [--mission 1] [--difficulty 1] [--hero 601] [--gun 501] [--skills 2111,2112]
//          [--classes 11,21] [--words 1,12] [--attack 1] [--star 1] [--practice 0..1] [--seed 1] [--seconds 900]
//          [--times 1] [--tables FOLDER]
//
//   --window, --play   show the battle at normal speed; with --play, you control the hero
//   --skills           additional skills of the hero at the start
//   --classes          skill classes that level-ups offer; default: those of a new player
//   --words            modifiers of the mission; default: those of its difficulty
//   --attack           factor on all attack values
//   --star             stars of the hero, 1 to 6
//   --practice         skill of the bot, from a new player's (0) to that after two weeks (1); default: by mission
//   --times            number of battles. Each uses the next seed and prints its own line
#include "engine/base/json.h"
#include "engine/base/text.h"
#include "engine/device/device.h"
#include "engine/draw/renderer.h"
#include "game/combat/presentation/fight.h"
#include "game/shell/data_transfer.h"
#include "game/shell/move_stick.h"
#include "game/shell/x_resource.h"
#include "tools/battle/window.h"

#include <algorithm>
#include <cstdio>
#include <map>

using namespace engine;

namespace {

int reportError(const std::string& reason) {
  std::fprintf(stderr, "%s\n", reason.c_str());
  return 2;
}

// Returns how much practice a player has on reaching the mission: 0 for a new player, 1 after two weeks.
float expectedPlayerPractice(int mission, int difficulty) {
  constexpr float kMissionsInTwoWeeks = 12; // missions that a player passes in two weeks
  return difficulty > 1 ? 1 : std::min(1.0f, static_cast<float>(mission - 1) / kMissionsInTwoWeeks);
}

} // namespace

int main(int argc, char** argv) {
  std::map<std::string, std::string> optionValues{{"--mission", "1"}, {"--difficulty", "1"},
                                                  {"--hero", "601"},  {"--gun", "501"},
                                                  {"--skills", ""},   {"--classes", ""},
                                                  {"--attack", "1"},  {"--star", "1"},
                                                  {"--practice", ""}, {"--words", ""},
                                                  {"--seed", "1"},    {"--seconds", "900"},
                                                  {"--times", "1"},   {"--tables", "content/tables"}};
  bool showWindow = false, byHand = false;
  for (int i = 1; i < argc; ++i) {
    const std::string_view argument = argv[i];
    if (argument == "--window" || argument == "--play") {
      showWindow = true;
      byHand = argument == "--play";
      continue;
    }
    const auto option = optionValues.find(argv[i]);
    if (option == optionValues.end() || ++i == argc)
      return reportError(formatText("Unknown option, or its value is missing: {0}", argument));
    option->second = argv[i];
  }
  const auto intOption = [&](const char* name) { return parseInt(optionValues[name]).value_or(0); };
  const auto intListOption = [&](const char* name) {
    std::vector<int> values;
    for (const std::string_view word : split(optionValues[name], ','))
      if (const auto value = parseInt(word)) values.push_back(*value);
    return values;
  };
  const int difficulty = intOption("--difficulty");
  if (difficulty < 1 || difficulty > 3) return reportError("--difficulty must be 1, 2 or 3.");
  BattleOptions options{
      .mission = intOption("--mission"),
      .hero = intOption("--hero"),
      .gun = intOption("--gun"),
      .difficult = static_cast<EDifficult>(difficulty),
      .skills = intListOption("--skills"),
      .classes = intListOption("--classes"),
      .missionWords = intListOption("--words"),
      .attack = parseFloat(optionValues["--attack"]).value_or(1),
      .star = intOption("--star"),
      .practice =
          parseFloat(optionValues["--practice"]).value_or(expectedPlayerPractice(intOption("--mission"), difficulty)),
      .seed = static_cast<uint32_t>(intOption("--seed")),
      .seconds = static_cast<float>(intOption("--seconds")),
      .byHand = byHand};

  const std::string problem = device().open({.backEnd = showWindow ? BackEnd::Window : BackEnd::Null,
                                             .contentFolder = "build/content",
                                             .prefaultMemory = showWindow});
  if (!problem.empty()) return reportError(problem);
  setDrawing(showWindow);
  Combat::Fight::ShowAllViews = showWindow;
  if (!XResource::CacheTableFolder(optionValues["--tables"]))
    return reportError("The folder of --tables has no tables.");
  if (!MissionDeploy::GetDeploy(options.mission) || !CharacterDeploy::GetDeploy(options.hero) ||
      !GunDeploy::GetDeploy(options.gun))
    return reportError("The tables don't have this mission, hero or gun.");
  for (int battlesLeft = intOption("--times"); battlesLeft > 0; --battlesLeft, ++options.seed) {
    DataTransfer::Clear();
    MoveStick::Mode = EMoveJoyMode::None;
    MoveStick::Direction = vec2(0);
    MoveStick::Percent = 0;
    std::printf("%s\n", toJson(showWindow ? playInWindow(options) : Session(options).play()).c_str());
  }
}
