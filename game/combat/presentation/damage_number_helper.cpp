#include "game/combat/presentation/damage_number_helper.h"

#include "engine/base/maths.h"

#include <cmath>
#include <stdexcept>
#include <string>

namespace Combat {

std::optional<int> DamageNumberHelper::GetIndex(char character) {
  constexpr std::string_view marks = "+-./%*";
  if (const auto mark = marks.find(character); mark != marks.npos) return 10 + int(mark);
  if (character >= 'A' && character <= 'Z') return 16 + character - 'A';
  if (character >= 'a' && character <= 'z') return 16 + character - 'a';
  return std::nullopt;
}

std::vector<int> DamageNumberHelper::GetIndexByString(std::string_view text) {
  std::vector<int> indices;
  for (const char character : text) {
    const std::optional<int> index = GetIndex(character);
    if (!index) throw std::invalid_argument(std::string("damage numbers have no picture for ") + character);
    indices.push_back(*index);
  }
  return indices;
}

DamageNumberHelper::NumberWithSuffix DamageNumberHelper::DoTransNumTo_K_M(float number) {
  if (number >= 1e12f) return {(number + 0.05f) / 1e12f, NumberSuffixType::T};
  if (number >= 1e9f) return {(number + 0.05f) / 1e9f, NumberSuffixType::B};
  if (number >= 1e6f) return {(number + 0.05f) / 1e6f, NumberSuffixType::M};
  if (number >= 1e3f) return {(number + 0.05f) / 1e3f, NumberSuffixType::K};
  return {number, NumberSuffixType::None};
}

engine::Temp<int> DamageNumberHelper::ConvertFloatToIndices(float number) {
  const float size = std::abs(number);
  int whole = engine::toInt(size);
  Temp<int> indices;
  if (const float fraction = size - float(whole); fraction > 0) {
    indices.push(engine::toInt(fraction * 10));
    indices.push(12);
  }
  for (; whole > 9; whole /= 10) indices.push(whole % 10);
  indices.push(whole);
  return indices;
}

} // namespace Combat
