#include "bench/goals.h"
#include "engine/async/task.h"

#include <vector>

using namespace engine;

namespace {

constexpr int kCount = 10000;

// Measures a frame with ten thousand waiting tasks, none of which is due.
void waitingTasks(benchmark::State& state) {
  const Scope scope;
  scope.start([] {
    const auto sleep = [](float seconds) -> Task<> { co_await wait(seconds); };
    for (int i = 0; i < kCount; ++i) launch(sleep, 1e9f + static_cast<float>(i * 7919 % kCount));
  });
  for (auto _ : state) {
    beginFrame(0, 0);
    resumeWaits();
    unwindAbandoned();
  }
  scope.end();
  unwindAbandoned();
}
BENCHMARK(waitingTasks);

// Baseline: compares ten thousand due times with the current time.
void tenThousandFloats(benchmark::State& state) {
  std::vector<float> due(kCount, 1e9f);
  float now = 0;
  for (auto _ : state) {
    int count = 0;
    benchmark::DoNotOptimize(now);
    for (const float time : due) count += time <= now;
    benchmark::DoNotOptimize(count);
  }
}
BENCHMARK(tenThousandFloats);

} // namespace

GOALS({"waiting-tasks", "waitingTasks", "tenThousandFloats", 0.1})
