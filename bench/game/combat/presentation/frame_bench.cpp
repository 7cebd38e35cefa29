// Benchmarks of the game's largest fight, of battles without views (the nodes that display the entities), and of many
// damage numbers. Times are milliseconds of CPU time.
#include "bench/goals.h"
#include "engine/draw/renderer.h"
#include "game/combat/presentation/systems.h"
#include "game/combat/world/systems.h"
#include "tests/game/combat/arena.h"
#include "tests/game/combat/presentation/battle_fixture.h"
#include "tools/battle/session.h"

#include <ctime>
#include <sys/wait.h>
#include <unistd.h>

using namespace Combat;

namespace {

double milliseconds() {
  timespec now{};
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
  return static_cast<double>(now.tv_sec) * 1e3 + static_cast<double>(now.tv_nsec) * 1e-6;
}

// Runs `play` in a child process and returns its result, so that every run starts with fresh memory.
template<class T> std::vector<T> inChildProcess(std::vector<T> (*play)()) {
  int pipeEnds[2];
  if (pipe(pipeEnds) != 0) return {};
  const pid_t child = fork();
  if (child == 0) {
    FILE* const output = fdopen(pipeEnds[1], "w");
    const std::vector<T> results = play();
    std::fwrite(results.data(), sizeof(T), results.size(), output);
    std::fclose(output);
    _exit(0);
  }
  close(pipeEnds[1]);
  FILE* const input = fdopen(pipeEnds[0], "r");
  std::vector<T> results;
  for (T result; std::fread(&result, sizeof(T), 1, input) == 1;) results.push_back(result);
  std::fclose(input);
  waitpid(child, nullptr, 0);
  return results;
}

// Milliseconds that a frame took, in total and for the battle's simulation.
struct Frame {
  double total = 0, simulation = 0;
  bool crowded = false; // with more than 1,000 monsters
};

// Plays the mission with the most monsters. The hero is too weak to kill any. When the boss appears, the game removes
// all 1,400 monsters in one frame.
std::vector<Frame> largestFight() {
  constexpr uint32_t kCrowd = 1000;
  constexpr float kBossTime = 225; // seconds
  BattleFixture::openContent();
  setDrawing(true, false);
  // The battle runs in two steps of a frame. To measure its time, a handler is registered before and after the battle's
  // own handler of each step.
  static double stepStart, simulationTime;
  for (const Step step : {Step::Begin, Step::Simulate}) Loop::on(step, [](float) { stepStart = milliseconds(); });
  Session session({.mission = 18, .difficult = EDifficult::Evil, .attack = 0.02f, .practice = 1});
  for (const Step step : {Step::Begin, Step::Simulate})
    Loop::on(step, [](float) { simulationTime += milliseconds() - stepStart; });

  std::vector<Frame> frames;
  while (session.currentResult().seconds < kBossTime) {
    simulationTime = 0;
    const double start = milliseconds();
    session.step();
    frames.push_back({milliseconds() - start, simulationTime, BattleWorld().count<MonsterProperties>() > kCrowd});
    if (auto* const hero = BattleWorld().get<CreatureProperties>(LocalPlayer(BattleWorld()))) hero->CurHp = hero->MaxHp;
  }
  return frames;
}

struct LargestFight {
  // Means of the frames with more than 1,000 monsters. `simulationTime`: milliseconds for the simulation.
  // `displayRatio`: time for the display, divided by the time for the simulation.
  double simulationTime = 0, displayRatio = 0;
  double longest = 0; // milliseconds; this is the frame in which the boss appears

  LargestFight() {
    // Plays the same fight several times and keeps the shortest time of each frame, because other programs slow down
    // random frames.
    constexpr int kRepeats = 3;
    std::vector<Frame> frames = inChildProcess(largestFight);
    for (int i = 1; i < kRepeats; ++i) {
      const std::vector<Frame> again = inChildProcess(largestFight);
      for (std::size_t frame = 0; frame < std::min(frames.size(), again.size()); ++frame)
        if (again[frame].total < frames[frame].total) frames[frame] = again[frame];
    }
    double total = 0, simulation = 0;
    int crowdedCount = 0;
    for (const Frame& frame : frames) {
      longest = std::max(longest, frame.total);
      if (frame.crowded) total += frame.total, simulation += frame.simulation, ++crowdedCount;
    }
    simulationTime = simulation / crowdedCount;
    displayRatio = (total - simulation) / simulation;
  }
};

void report(benchmark::State& state, double LargestFight::*value) {
  static const LargestFight fight;
  for (auto _ : state) {}
  state.counters["count"] = fight.*value;
}
// The following benchmarks report one value of the fight each.
void simulated(benchmark::State& state) { report(state, &LargestFight::simulationTime); }
void shownBesideSimulated(benchmark::State& state) { report(state, &LargestFight::displayRatio); }
void longestFrame(benchmark::State& state) { report(state, &LargestFight::longest); }
BENCHMARK(simulated);
BENCHMARK(shownBesideSimulated);
BENCHMARK(longestFrame);

// Plays two battles without views. Returns the CPU time in milliseconds per second of battle.
std::vector<double> playWithoutViews() {
  BattleFixture::openContent();
  setDrawing(false);
  Fight::ShowAllViews = false;
  double seconds = 0;
  const double start = milliseconds();
  for (const int mission : {1, 9}) {
    seconds += Session({.mission = mission, .attack = 0.5f * static_cast<float>(mission + 1)}).play().seconds;
    DataTransfer::Clear();
  }
  return {(milliseconds() - start) / seconds};
}
// Reports the result of playWithoutViews().
void playedAlone(benchmark::State& state) {
  for (auto _ : state) state.counters["count"] = inChildProcess(playWithoutViews).at(0);
}
BENCHMARK(playedAlone)->Iterations(1);

// Measures the first frame of many damage numbers in one spot, each of which searches for a readable position.
void numbers(benchmark::State& state) {
  Arena arena;
  arena.addHero({9, 9, 0});
  arena.runFrames();
  for (auto _ : state) {
    state.PauseTiming();
    for (int i = 0; i < state.range(0); ++i)
      arena.sendRequest(
          DamageNumberCreateBuffer{.Number = 40, .Position = {0.01f * static_cast<float>(i), 0, 0}, .ToScale = 2});
    FactoryDamageNumberSystem::run(arena.world);
    arena.world.playBack(arena.world.initEnd);
    state.ResumeTiming();
    AnimationDamageNumber::run(arena.world);
    state.PauseTiming();
    arena.runSeconds(1);
    state.ResumeTiming();
  }
}
BENCHMARK(numbers)->Arg(35)->Arg(140);

} // namespace

// "longest-frame": a frame at 60 Hz has 16.7 ms, and the limit of 8 ms leaves half of that to the GPU driver.
// "played-alone": at 1.43 ms of CPU time per second of battle, a battle runs 700 times as fast as in the game.
GOALS({"largest-fight", "simulated", "", 2}, {"shown-beside-simulated", "shownBesideSimulated", "", 1},
      {"longest-frame", "longestFrame", "", 8}, {"played-alone", "playedAlone", "", 1.43},
      {"four-times-the-numbers", "numbers/140", "numbers/35", 6})
