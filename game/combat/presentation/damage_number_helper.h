// Damage numbers as cells of the sheet of digits and letters.
#pragma once

#include "engine/base/frame_memory.h"

#include <optional>
#include <string_view>
#include <vector>

namespace Combat::DamageNumberHelper {
using engine::FrameList;

inline constexpr int kMeltMark = 71;

// Of a digit, a letter, a mark or a unit like 万; none for any other character.
std::optional<int> GetIndex(char32_t character);
// Throws for a character without a cell.
std::vector<int> GetIndexByString(std::string_view text);

// The room that a glyph takes beside others, in cells.
float GetWidth(int index);

// With one decimal and a unit as soon as the player's language has one for it: 1.2K. The rightmost cell comes first.
FrameList<int> GetIndexByNumber(int number);

} // namespace Combat::DamageNumberHelper
