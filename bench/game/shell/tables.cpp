/*
 * Times how a tab-separated table becomes typed rows, against a bare scan that converts the same
 * text's cells to floats; the median CPU time of the first may be at most 1.7 times that of the
 * second.
 */
#include "bench/goals.h"
#include "game/shell/battle_tables.h"

#include <charconv>
#include <cstring>

namespace {

constexpr int kRows = 1000;

// Returns the text of the widest table, with all of its 79 columns filled.
const std::string& skillTable() {
  static const std::string text = [] {
    std::string text;
    const auto& columns = columnsOf<SkillDeploy>().columns;
    for (const auto& column : columns) text += std::string(column.name) + (&column == &columns.back() ? '\n' : '\t');
    for (int row = 1; row <= kRows; ++row) {
      text += std::to_string(row);
      for (std::size_t i = 1; i < columns.size(); ++i) {
        // Row 7 gets 42 % 40 = 2 in column 6, or "2.25" if that column is read as a float.
        text += '\t' + std::to_string(row * static_cast<int>(i) % 40);
        if (i % 2 == 0 && columns[i].read == readField<float>) text += ".25";
      }
      text += '\n';
    }
    return text;
  }();
  return text;
}

void readRows(benchmark::State& state) {
  for (auto _ : state) {
    // Created anew in each iteration, so the time includes allocating and freeing the rows.
    TableT<SkillDeploy> table;
    std::vector<std::string> problems;
    readTable(skillTable(), "Skill", table, columnsOf<SkillDeploy>(), problems);
    if (table.Count() != kRows) state.SkipWithError("rows are missing");
  }
}
BENCHMARK(readRows);

// Baseline: finds the cells and converts them to numbers, without storing rows.
void findTabsAndConvert(benchmark::State& state) {
  for (auto _ : state) {
    const char* at = std::strchr(skillTable().c_str(), '\n') + 1;
    const char* const end = skillTable().data() + skillTable().size();
    float sum = 0;
    while (at < end) {
      // The scan for a separator needs no check against `end`, because the text ends with '\n'.
      const char* stop = at;
      while (*stop != '\t' && *stop != '\n') ++stop;
      float value = 0;
      std::from_chars(at, stop, value);
      sum += value;
      at = stop + 1;
    }
    benchmark::DoNotOptimize(sum);
  }
}
BENCHMARK(findTabsAndConvert);

} // namespace

GOALS({"read-table", "readRows", "findTabsAndConvert", 1.7})
