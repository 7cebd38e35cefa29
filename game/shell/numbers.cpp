#include "game/shell/numbers.h"

#include "engine/base/maths.h"
#include "engine/base/text.h"
#include "game/shell/time_utils.h"

#include <cmath>

using namespace engine;

namespace {

std::string withoutZeros(std::string text) {
  while (text.ends_with('0')) text.pop_back();
  if (text.ends_with('.')) text.pop_back();
  return text;
}

} // namespace

std::string Numbers::formatTime(int64_t seconds) { return TimeUtils::FormatTime(seconds, "mm:ss"); }

std::string Numbers::toPercent(float n, bool addPlusMark) {
  return (addPlusMark && n >= 0 ? "+" : "") + toText(toInt(roundEven(n * 100))) + "%";
}

std::string Numbers::formatFloat(float num) { return withoutZeros(toFixed(num, 2)); }

// Two decimals below a hundred, one above: 12.35K, 123.5K.
std::string Numbers::doTransNumTo_K_M(float num) {
  constexpr struct {
    float from, unit;
    const char* suffix;
  } kUnits[] = {{1e12f, 1e12f, "T"}, {1e9f, 1e9f, "B"}, {1e6f, 1e6f, "M"}, {1e4f, 1e3f, "K"}};
  for (const auto& [from, unit, suffix] : kUnits)
    if (num >= from) return withoutZeros(toFixed(num / unit, num >= unit * 100 ? 1 : 2)) + suffix;
  return toText(toInt(std::floor(num)));
}
