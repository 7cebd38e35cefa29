// Damage numbers as cells of the sheet of digits and letters.
#pragma once

#include "engine/base/temp.h"

#include <optional>
#include <string_view>
#include <vector>

namespace Combat::DamageNumberHelper {
using engine::Temp;

enum class NumberSuffixType : int { None, K, M, B, T };

struct NumberWithSuffix {
  float Value = 0;
  NumberSuffixType Suffix{};
};

inline constexpr int kMeltMark = 71;

// Of a letter or one of + - . / % *; none for any other character.
std::optional<int> GetIndex(char character);
// Throws for a character without a cell.
std::vector<int> GetIndexByString(std::string_view text);

NumberWithSuffix DoTransNumTo_K_M(float number);
// The digits with at most one decimal, the rightmost first.
Temp<int> ConvertFloatToIndices(float number);

} // namespace Combat::DamageNumberHelper
