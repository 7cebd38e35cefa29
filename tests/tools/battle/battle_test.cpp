// Tests the program tools/battle through its command line.
#include <gmock/gmock.h>

#include <cstdio>
#include <filesystem>
#include <string>

namespace {

struct Output {
  std::string text;
  int exitCode = 0;
};

Output runBattle(const std::string& options) {
  // Goes up from the test's own program to the folder that holds both tests and tools, so the
  // current folder doesn't matter.
  const auto testsFolder = std::filesystem::read_symlink("/proc/self/exe").parent_path().parent_path();
  const std::string program = (testsFolder.parent_path() / "tools" / "battle").string();
  Output output;
  // The shell splits the options at spaces. Error messages are dropped, so the text is the
  // standard output alone.
  FILE* pipe = popen((program + " " + options + " 2>/dev/null").c_str(), "r");
  for (int c; (c = std::fgetc(pipe)) != EOF;) output.text += static_cast<char>(c);
  // pclose gives a wait status, in which exit code 1 appears as 256, so callers compare it with 0
  // only.
  output.exitCode = pclose(pipe);
  return output;
}

TEST(BattleProgram, SameSeedRepeatsTheBattle) {
  for (const char* mission : {"1", "2", "3"}) {
    const Output first = runBattle(std::string("--seed 7 --mission ") + mission);
    EXPECT_EQ(first.exitCode, 0);
    EXPECT_THAT(first.text,
                testing::ContainsRegex("^\\{\"result\":\"(won|lost)\",\"seconds\":1[0-9][0-9]|2[0-9][0-9]"));
    EXPECT_EQ(runBattle(std::string("--seed 7 --mission ") + mission).text, first.text);
  }
  // Guards against a seed that is read but has no effect, with which the comparisons above would
  // pass too.
  EXPECT_NE(runBattle("--seed 8").text, runBattle("--seed 7").text);
}

// Compares the complete results, including hashes. The second case stops each battle while monsters, drops and bullets
// are still there.
TEST(BattleProgram, BattlesOfOneRunAreIndependent) {
  for (const char* options : {"--mission 5 --attack 2", "--mission 12 --attack 3 --hero 605 --gun 508 --seconds 80"}) {
    std::string alone;
    for (const char* seed : {" --seed 3", " --seed 4", " --seed 5"})
      alone += runBattle(std::string(options) + seed).text;
    // With --times 3 the seeds count up from 3, so the output must equal the single runs with 3, 4
    // and 5. Anything left over from one battle would change the next one's text.
    EXPECT_EQ(runBattle(std::string(options) + " --seed 3 --times 3").text, alone);
  }
}

TEST(BattleProgram, ChallengesEndByTheirOwnRules) {
  const std::string hunt = runBattle("--mission 1301 --attack 4").text;
  EXPECT_THAT(hunt, testing::StartsWith("{\"result\":\"won\",\"seconds\":155")) << "the hunt ends when its time is up";
  const std::string daily = runBattle("--mission 1501 --attack 4").text;
  // The prefix fixes just the first digit of the seconds, so 15 and 150 both match.
  EXPECT_THAT(daily, testing::StartsWith("{\"result\":\"won\",\"seconds\":1")) << "the third boss ends it";
}

TEST(BattleProgram, RejectsUnknownOptionsAndIds) {
  // A misspelt option, a missing value, two unknown ids and a missing folder: each must fail
  // instead of falling back to a default.
  for (const char* options : {"--misson 1", "--mission", "--mission 99", "--gun 0", "--tables nowhere"})
    EXPECT_NE(runBattle(options).exitCode, 0) << options;
}

} // namespace
