#include "tools/days/rates.h"

#include "engine/base/text.h"

#include <fstream>
#include <sstream>
#include <stdexcept>

WinRates::WinRates(const std::string& file) {
  std::ifstream lines(file);
  if (!lines) throw std::runtime_error(engine::compose("There is no file {0}.", file));
  for (std::string line; std::getline(lines, line);) {
    if (line.empty() || line[0] == '#') continue;
    std::istringstream words(line);
    int night = 0, difficult = 0;
    Night row;
    words >> night >> difficult >> row.expected;
    for (float& won : row.won) words >> won;
    if (!words) throw std::runtime_error(engine::compose("{0} has a broken line: {1}", file, line));
    nights_[{night, difficult}] = row;
  }
}

float WinRates::chance(int night, EDifficult difficult, float strength) const {
  const auto found = nights_.find({night, static_cast<int>(difficult)});
  if (found == nights_.end())
    throw std::out_of_range(
        engine::compose("Nobody has measured night {0}, difficulty {1}.", night, static_cast<int>(difficult)));
  const auto& [expected, won] = found->second;
  const float factor = strength / expected;
  if (factor <= Factors[0]) return won[0] * factor / Factors[0];
  for (std::size_t i = 1; i < std::size(Factors); ++i)
    if (factor < Factors[i])
      return won[i - 1] + (won[i] - won[i - 1]) * (factor - Factors[i - 1]) / (Factors[i] - Factors[i - 1]);
  return won[std::size(Factors) - 1];
}
