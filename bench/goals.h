// Compares benchmarks with baselines measured in the same run: the ratio of their medians must not exceed a goal.
//
//   BENCHMARK(each3); BENCHMARK(threeArrays);
//   GOALS({"each-3", "each3", "threeArrays", 3.0})
//
// At the end, the program prints a line "NAME RATIO GOAL" for each goal, and "short: NAME RATIO GOAL" for each one
// missed. A goal without a baseline limits the benchmark's counter "count" instead. Each program has one GOALS.
#pragma once

#include <benchmark/benchmark.h>

#include <algorithm>
#include <cstdio>
#include <map>
#include <span>
#include <string>
#include <vector>

namespace bench {

struct Goal {
  const char* name;
  const char* benchmark;
  const char* baseline; // benchmark to compare with; "": `max` limits the counter "count" instead of a ratio
  double max;
};

// Collects the results of the repetitions and prints the median time of each benchmark.
class Medians : public benchmark::BenchmarkReporter {
public:
  bool ReportContext(const Context&) override { return true; }
  void ReportRuns(const std::vector<Run>& runs) override {
    for (const Run& run : runs) {
      if (run.run_type == Run::RT_Aggregate) continue;
      if (run.error_occurred) std::printf("%s: %s\n", run.benchmark_name().c_str(), run.error_message.c_str());
      const std::string name = run.run_name.function_name + (run.run_name.args.empty() ? "" : "/") + run.run_name.args;
      times_[name].push_back(run.GetAdjustedCPUTime());
      if (const auto count = run.counters.find("count"); count != run.counters.end())
        counts_[name].push_back(count->second);
    }
  }
  void Finalize() override {
    for (const auto& [name, times] : times_) std::printf("%12.0f ns  %s\n", median(times), name.c_str());
  }

  double valueOf(const Goal& goal) const {
    if (*goal.baseline == 0) return median(find(counts_, goal.benchmark));
    return median(find(times_, goal.benchmark)) / median(find(times_, goal.baseline));
  }

private:
  using Values = std::map<std::string, std::vector<double>>;
  static std::vector<double> find(const Values& values, const char* name) {
    const auto found = values.find(name);
    return found == values.end() ? std::vector<double>{} : found->second;
  }
  static double median(std::vector<double> values) {
    if (values.empty()) return std::numeric_limits<double>::quiet_NaN();
    std::nth_element(values.begin(), values.begin() + static_cast<long>(values.size() / 2), values.end());
    return values[values.size() / 2];
  }

  Values times_, counts_;
};

// Runs many short repetitions in random order, so that other load on the machine slows all benchmarks equally.
inline int run(int argc, char** argv, std::span<const Goal> goals) {
  std::string settings[] = {"--benchmark_repetitions=15", "--benchmark_min_time=0.02",
                            "--benchmark_enable_random_interleaving=true"};
  std::vector<char*> arguments{argv[0]};
  for (std::string& setting : settings) arguments.push_back(setting.data());
  arguments.insert(arguments.end(), argv + 1, argv + argc);
  int count = static_cast<int>(arguments.size());
  benchmark::Initialize(&count, arguments.data());
  if (benchmark::ReportUnrecognizedArguments(count, arguments.data())) return 1;
  Medians medians;
  benchmark::RunSpecifiedBenchmarks(&medians);

  for (const Goal& goal : goals) std::printf("%s %.3g %.3g\n", goal.name, medians.valueOf(goal), goal.max);
  for (const Goal& goal : goals)
    if (!(medians.valueOf(goal) <= goal.max))
      std::printf("short: %s %.3g %.3g\n", goal.name, medians.valueOf(goal), goal.max);
  return 0;
}

} // namespace bench

#define GOALS(...)                                                                                                     \
  int main(int argc, char** argv) {                                                                                    \
    static const bench::Goal goals[] = {__VA_ARGS__};                                                                  \
    return bench::run(argc, argv, goals);                                                                              \
  }
