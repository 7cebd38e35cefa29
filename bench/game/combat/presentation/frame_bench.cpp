// What a full screen costs beside the battle that it shows: the views' steps, layout and the list for the driver.
#include "bench/goals.h"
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

} // namespace

GOALS({"shown-beside-simulated", "frame", "", 1.0})
