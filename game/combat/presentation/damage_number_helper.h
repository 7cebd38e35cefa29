// Converts damage numbers to cells of the glyph sheet.
#pragma once

#include "engine/base/frame_memory.h"

#include <optional>
#include <string_view>
#include <vector>

namespace Combat::DamageNumberHelper {
using engine::FrameList;

inline constexpr int kMeltMark = 71; // cell of the symbol between the word MELT and the number

// Returns the cell of a digit, a letter, a sign or an abbreviation like 万 (10 000); nullopt for any other character.
std::optional<int> GetIndex(char32_t character);
// Returns the cells of a text. Throws std::invalid_argument for a character without a cell.
std::vector<int> GetIndexByString(std::string_view text);

// Returns the width of a glyph, as a share of the width of its cell.
float GetWidth(int index);

// Returns the cells of a number from right to left. A large number is shortened to one decimal and an
// abbreviation in the player's language, such as 1.2K.
FrameList<int> GetIndexByNumber(int number);

} // namespace Combat::DamageNumberHelper
