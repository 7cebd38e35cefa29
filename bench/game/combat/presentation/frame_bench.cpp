// What a full screen costs beside the battle that it shows: the views' steps, layout and the list for the driver.
#include "bench/goals.h"
#include "game/combat/presentation/systems.h"
#include "game/combat/world/systems.h"
#include "tests/game/combat/arena.h"
#include "tests/game/combat/presentation/crowd.h"

#include <chrono>

using namespace Combat;

namespace {

using Clock = std::chrono::steady_clock;

struct Watch {
  Clock::time_point begun;
  double seconds = 0;

  void begin() { begun = Clock::now(); }
  void end() { seconds += std::chrono::duration<double>(Clock::now() - begun).count(); }
};

void frame(benchmark::State& state) {
  static Watch battle;
  static Crowd* crowd = nullptr; // never ended: at the program's end the engine goes first
  if (!crowd) {
    // The battle runs in two steps of the frame, and its handlers come between these.
    for (const Step step : {Step::Begin, Step::Simulate}) Loop::on(step, [](float) { battle.begin(); });
    crowd = new Crowd;
    for (const Step step : {Step::Begin, Step::Simulate}) Loop::on(step, [](float) { battle.end(); });
  }
  Watch all;
  battle.seconds = 0;
  for (auto _ : state) {
    all.begin();
    crowd->frame();
    all.end();
  }
  state.counters["count"] = (all.seconds - battle.seconds) / battle.seconds;
}
BENCHMARK(frame);

// The first frame of so many damage numbers on one heap: each looks for a place where it can be read.
void numbers(benchmark::State& state) {
  Arena arena;
  arena.hero({9, 9, 0});
  arena.frames();
  for (auto _ : state) {
    state.PauseTiming();
    for (int i = 0; i < state.range(0); ++i)
      arena.ask(
          DamageNumberCreateBuffer{.Number = 40, .Position = {0.01f * static_cast<float>(i), 0, 0}, .ToScale = 2});
    FactoryDamageNumberSystem::run(arena.world);
    arena.world.play(arena.world.initEnd);
    state.ResumeTiming();
    AnimationDamageNumber::run(arena.world);
    state.PauseTiming();
    arena.seconds(1);
    state.ResumeTiming();
  }
}
BENCHMARK(numbers)->Arg(35)->Arg(140);

} // namespace

GOALS({"shown-beside-simulated", "frame", "", 1.0}, {"four-times-the-numbers", "numbers/140", "numbers/35", 6})
