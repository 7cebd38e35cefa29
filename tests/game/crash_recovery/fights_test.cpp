// Kills the game's process at random moments of battles and settlements, and checks the player's record at the next
// start: a settled fight must have paid exactly once, and an unfinished one must have lost little progress.
//
//   KILLS=200 SEED=7 build/dev/tests/game/crash_recovery
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/scene/loop.h"
#include "engine/ui/player.h"
#include "game/meta/data/player.h"
#include "game/meta/data/saved_fight.h"
#include "game/meta/progression/fight_system.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/progression/stage_system.h"
#include "game/scenes/fight_screens.h"
#include "game/scenes/scene_fight.h"
#include "game/scenes/scene_loader.h"
#include "game/shell/battle_event_center.h"
#include "game/shell/g.h"
#include "game/shell/pause_helper.h"
#include "game/start/app.h"
#include "testkit/temp_folder.h"

#include <gtest/gtest.h>

#include <csignal>
#include <cstdlib>
#include <cstring>
#include <deque>
#include <filesystem>
#include <optional>
#include <random>
#include <span>
#include <sys/mman.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

namespace {

using namespace engine;
namespace fs = std::filesystem;

constexpr float kFrame = 1 / 60.0f;
constexpr int kExpPerWin = 10;        // experience for winning the first mission
constexpr float kMaxLostSeconds = 31; // maximum battle time that is lost when the game's process is killed
constexpr int kMaxResumes = 6;        // a battle that was resumed this often is not offered again
constexpr int kThermos = 2226;        // id of a skill that adds a heart

// State of the game process, in shared memory that remains when the process is killed.
struct SharedState {
  volatile int settledFights = 0;   // finished fights whose result is in the player's record
  volatile int resumedBattles = 0;  // number of resumed battles
  volatile int fightNumber = 0;     // number of the running fight; 0: none
  volatile float battleSeconds = 0; // time that the running battle has lasted
  volatile int learnedSkills = 0;   // number of skills that were learned at least 300 ms ago
  volatile bool isSettling = false; // a settlement is in progress
  char problem[500] = "";
};

struct CheckFailed : std::runtime_error {
  using std::runtime_error::runtime_error;
};
void expect(bool condition, const std::string& message) {
  if (!condition) throw CheckFailed(message);
}

// ---- the game process, which plays until it is killed

class GameProcess {
public:
  GameProcess(const fs::path& player, SharedState& shared, uint32_t seed) : shared_(shared), random_(seed) {
    logToConsole(getenv("LOUD"));
    answerPrompts();
    const std::string problem = App::Open({.backEnd = BackEnd::Null,
                                           .appVersion = "1",
                                           .contentFolder = fs::absolute("build/content"),
                                           .playerFolder = player});
    expect(problem.empty(), problem);
  }

  [[noreturn]] void run() {
    while (!G::SceneManager || !ready()) frame();
    checkAfterRestart();
    for (;;) {
      if (const auto battle = G::SceneManager->GetFightScene()) fight(battle);
      else playInCity();
      frame();
    }
  }

private:
  static void frame() { Loop::step(kFrame); }
  static bool ready() {
    const auto scene = G::SceneManager->CurrentScene;
    if (!scene || scene->sceneName == ScenePath::Login) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    return scene && scene->sceneName != ScenePath::Login;
  }

  // Replaces all windows that wait for the player. Where there is a choice, the first option is taken.
  void answerPrompts() {
    FightScreens::SkillSelect = [](auto&&, auto&& skills, auto...) -> Task<int> { co_return skills.front(); };
    FightScreens::SkillSelectFirst = [](auto&&, int, auto&& skills, auto&&...) -> Task<UISkillSelectFirstData> {
      co_return UISkillSelectFirstData{1, skills.front(), {}};
    };
    FightScreens::Dead = [](auto&&, int) -> Task<bool> { co_return true; };
    FightScreens::MissionEnd = [](auto...) -> Task<UIMissionEndRet> { co_return UIMissionEndRet::None; };
  }

  // Checks the record that the killed game has left.
  void checkAfterRestart() {
    const int fights = Player::data()->player->fights;
    shared_.settledFights = fights;
    const int paidExp = ItemsSystem::GetItemCount(EValueType::Exp);
    expect(paidExp == kExpPerWin * fights, formatText("{0} fights have paid {1} experience", fights, paidExp));
    expect(shared_.fightNumber == 0 || fights == shared_.fightNumber || fights == shared_.fightNumber - 1,
           formatText("{0} fights are settled, but number {1} was running", fights, shared_.fightNumber));
    const auto saved = Lobby::Fight::data();
    const auto statistics = Lobby::Fight::statistics();
    expect(!saved || saved->No == fights + 1, "a settled fight is still saved");
    const bool givenUp = saved && saved->ResumeCt >= kMaxResumes;
    if (fights < shared_.fightNumber && shared_.battleSeconds > 2 && !givenUp) {
      expect(saved && statistics, formatText("a battle of {0} s was lost", shared_.battleSeconds));
      expect(statistics->SpendTime > shared_.battleSeconds - kMaxLostSeconds,
             formatText("{0} s were played, only {1} s are saved", shared_.battleSeconds, statistics->SpendTime));
      expect(int(saved->Runtime.RuntimeChr.at(0).List.size()) >= shared_.learnedSkills, "skills are gone");
    }
    resetBattleState();
  }
  void resetBattleState() {
    shared_.fightNumber = 0;
    shared_.battleSeconds = 0;
    shared_.learnedSkills = 0;
    shared_.isSettling = false;
    victoryTime_ = 0;
    progressSamples_.clear();
    resumed_.reset();
    framesSinceResume_ = 0;
  }

  void playInCity() {
    if (!G::SceneManager->CanEnterFight()) return; // the scene is changing
    resetBattleState();
    if (const Node resumeButton = ui.findDeep("UIDialog").find("Bg/Grid/BtnOk"); resumeButton && resumeButton.shown()) {
      resumed_ = {*Lobby::Fight::data(), *Lobby::Fight::statistics()};
      if (player::tap(resumeButton)) shared_.resumedBattles = shared_.resumedBattles + 1;
    } else if (++framesInCity_ > 30 && !ui.findDeep("UIDialog")) {
      framesInCity_ = 0;
      FightSystem::EnterMission(StageSystem::FIRST_MISSION_ID);
    }
  }

  void fight(const std::shared_ptr<SceneFight>& battle) {
    // Slows the battle down, which would otherwise end before anything is written.
    std::this_thread::sleep_for(std::chrono::microseconds(300));
    const float seconds = static_cast<float>(DataTransfer::MissionTime);
    if (shared_.isSettling || seconds <= 0) return;
    if (victoryTime_ == 0) victoryTime_ = seconds + std::uniform_real_distribution<float>(3, 50)(random_);
    shared_.fightNumber = Player::data()->player->fights + 1;
    if (const auto saved = Lobby::Fight::data()) saved->ReviveTotal = 1000; // enough revives to win each battle
    if (resumed_ && !PauseHelper::isPausing() && ++framesSinceResume_ == 60) compareWithSave(*battle, seconds);
    if (framesSinceResume_ == 50) BattleEventCenter::RequestRuntimeSkill();
    recordProgress(*battle, seconds);
    if (seconds < victoryTime_) return;
    shared_.isSettling = true;
    DataTransfer::ToLobbyEvents.push_back({EEventCommand::BattleNotice, static_cast<float>(EBattleNotice::Sunrise)});
    DataTransfer::ToLobbyEvents.push_back({EEventCommand::MissionWin});
  }

  // Checks that a resumed battle has everything that was saved. The hero may have lost a heart in the second since the
  // battle was resumed.
  void compareWithSave(SceneFight& battle, float seconds) {
    const auto& [before, statistics] = *resumed_;
    const RuntimeChr& hero = before.Runtime.RuntimeChr.at(0);
    expect(seconds >= statistics.SpendTime && seconds < statistics.SpendTime + 3,
           formatText("saved at {0} s, resumed at {1} s", statistics.SpendTime, seconds));
    expect(battle.m_runtime().Kills >= before.Runtime.Kills, "kills are gone");
    expect(battle.m_runtime().PickGold >= before.Runtime.PickGold, "gold is gone");
    expect(battle.m_runtime().RuntimeChr.at(0).Exp >= hero.Exp, "experience is gone");
    const int newHearts = int(std::ranges::count(std::span(hero.List).last(hero.Fresh), kThermos));
    const int expectedHearts = hero.CurHp + newHearts, expectedMax = hero.MaxHp + newHearts;
    for (const EventData& event : DataTransfer::ToLobbyEvents)
      if (event.Command == EEventCommand::SyncPlayerHp && !before.Runtime.IsDead)
        expect(event.Param2 == float(expectedMax) && event.Param1 <= float(expectedHearts) &&
                   event.Param1 >= float(expectedHearts - 1),
               formatText("expected {0} of {1} hearts, got {2} of {3}", expectedHearts, expectedMax, event.Param1,
                          event.Param2));
    // Adds up the experience and gold that were collected or lie on the ground, and subtracts everything dropped so
    // far. Resuming must not change the result.
    int exp = battle.m_runtime().RuntimeChr.at(0).Exp, gold = battle.m_runtime().PickGold;
    for (const EventData& event : DataTransfer::ToLobbyEvents)
      if (event.Command == EEventCommand::AddExp) exp += int(event.Param1);
      else if (event.Command == EEventCommand::AddGold) gold += int(event.Param1);
    const auto surplus = [](int collected, int onGround, int dropped) { return collected + onGround - dropped; };
    const int expBefore = surplus(hero.Exp, statistics.lyingExp, statistics.totalDropExp),
              expNow = surplus(exp, DataTransfer::UncollectedExp, DataTransfer::TotalDropExp),
              goldBefore = surplus(before.Runtime.PickGold, statistics.lyingGold, statistics.totalDropGold),
              goldNow = surplus(gold, DataTransfer::UncollectedGold, DataTransfer::TotalDropGold);
    expect(expBefore == expNow && goldBefore == goldNow,
           formatText("resuming added {0} experience and {1} gold", expNow - expBefore, goldNow - goldBefore));
    const auto hasSkill = [](int skill) {
      return std::ranges::any_of(DataTransfer::RuntimeSkills,
                                 [=](const auto& learned) { return learned.SkillId == skill; });
    };
    expect(hero.List.empty() || hasSkill(hero.List.back()), "the last learned skill is missing");
    resumed_.reset();
    framesSinceResume_ = 0;
  }

  // Reports progress to the test 300 ms late, because a game at normal speed has at least that much time to write it.
  void recordProgress(SceneFight& battle, float seconds) {
    const auto now = std::chrono::steady_clock::now();
    progressSamples_.push_back(
        {now, seconds, static_cast<int>(battle.GetChrLearnSkillList(battle.CurrChrId()).size())});
    for (; now - progressSamples_.front().time > std::chrono::milliseconds(300); progressSamples_.pop_front()) {
      shared_.battleSeconds = progressSamples_.front().seconds;
      shared_.learnedSkills = progressSamples_.front().skills;
    }
  }

  SharedState& shared_;
  std::mt19937 random_;
  float victoryTime_ = 0; // second of the battle at which it is won
  int framesInCity_ = 0, framesSinceResume_ = 0;
  std::optional<std::pair<FightStruct, FightTempData>> resumed_; // the fight to resume, as it was saved
  struct ProgressSample {
    std::chrono::steady_clock::time_point time;
    float seconds = 0;
    int skills = 0;
  };
  std::deque<ProgressSample> progressSamples_; // progress in this battle, oldest first
};

TEST(FightCrash, PaysOnceAndKeepsProgress) {
  const TempFolder player("vantor-kills");
  SharedState& shared =
      *new (mmap(nullptr, sizeof(SharedState), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0)) SharedState;
  const int kills = getenv("KILLS") ? atoi(getenv("KILLS")) : 12;
  std::mt19937 random(getenv("SEED") ? static_cast<uint32_t>(atoi(getenv("SEED"))) : 20260101);
  int settlements = 0;
  for (int i = 0; i < kills && !HasFailure(); ++i) {
    const uint32_t seed = random();
    const pid_t child = fork();
    if (child == 0) {
      try {
        GameProcess(player.path, shared, seed).run();
      } catch (const std::exception& error) {
        std::strncpy(shared.problem, error.what(), sizeof shared.problem - 1);
      }
      _exit(1);
    }
    const auto sleep = [&](int minMicroseconds, int maxMicroseconds) {
      std::this_thread::sleep_for(
          std::chrono::microseconds(std::uniform_int_distribution(minMicroseconds, maxMicroseconds)(random)));
    };
    // The game books the result of a battle so quickly that a random moment rarely hits it. So every second run waits
    // until the game is booking one.
    const auto deadline = std::chrono::steady_clock::now() + std::chrono::seconds(20);
    sleep(300'000, 1'500'000);
    while (i % 2 == 0 && !shared.isSettling && !shared.problem[0] && std::chrono::steady_clock::now() < deadline)
      std::this_thread::yield();
    // Sometimes waits long enough for the game to return to the city after the settlement.
    if (shared.isSettling) sleep(0, i % 4 ? 60'000 : 1'000'000), ++settlements;
    kill(child, SIGKILL);
    int exitStatus = 0;
    waitpid(child, &exitStatus, 0);
    EXPECT_TRUE(WIFSIGNALED(exitStatus) && WTERMSIG(exitStatus) == SIGKILL)
        << "the game ended by itself, status " << exitStatus;
    EXPECT_STREQ(shared.problem, "") << "after " << i << " kills";
  }
  std::printf("%d kills, %d of them in a settlement; %d battles resumed, %d fights paid\n", kills, settlements,
              shared.resumedBattles, shared.settledFights);
  EXPECT_GT(shared.settledFights, 0);
}

} // namespace
