/*
 * Loads a table of strengths from a text file once, then turns a hero's strength into a chance to
 * win along an S-shaped curve centred on the table's value.
 */
#include "tools/days/rates.h"

#include "engine/base/text.h"

#include <cmath>
#include <fstream>
#include <sstream>
#include <stdexcept>

namespace {

// Steepness of the curve from strength to win rate. Has to equal STEEPNESS in tools/battle/measure.
constexpr float kSteepness = 7;

} // namespace

WinRates::WinRates(const std::string& file) {
  std::ifstream lines(file);
  if (!lines) throw std::runtime_error(engine::formatText("{0} can't be opened.", file));
  for (std::string line; std::getline(lines, line);) {
    if (line.empty() || line[0] == '#') continue;
    std::istringstream words(line);
    int mission = 0, difficult = 0;
    float strengthForHalfWins = 0;
    words >> mission >> difficult >> strengthForHalfWins;
    // Zero is refused because the curve would then give a chance of 1 at any positive strength.
    // Text after the third number is ignored.
    if (!words || strengthForHalfWins <= 0)
      throw std::runtime_error(engine::formatText("{0}: invalid line: {1}", file, line));
    // A later line for the same mission and difficulty replaces the earlier one.
    strengthsForHalfWins_[{mission, difficult}] = strengthForHalfWins;
  }
}

float WinRates::chance(int mission, EDifficult difficult, float strength) const {
  const auto found = strengthsForHalfWins_.find({mission, static_cast<int>(difficult)});
  if (found == strengthsForHalfWins_.end())
    throw std::out_of_range(
        engine::formatText("There is no win rate for mission {0}, difficulty {1}: run tools/battle/measure rates.",
                           mission, static_cast<int>(difficult)));
  return chance(found->second, strength);
}

float WinRates::chance(float strengthForHalfWins, float strength) {
  // Only the ratio counts: equal strengths give 1 / (1 + 1) = 0.5, and twice the needed strength
  // gives 1 / (1 + 1/128), about 0.99.
  return 1 / (1 + std::pow(strengthForHalfWins / strength, kSteepness));
}
