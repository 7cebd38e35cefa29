/*
 * Turns damage values and short texts into cell numbers of the glyph sheet, and gives the width of
 * a cell's glyph. A character's position in one string is its cell, so the order of that string
 * must match the sheet. Abbreviations for large numbers come from the current language and are
 * cached until it changes.
 */
#include "game/combat/presentation/damage_number_helper.h"

#include "engine/base/codecs.h"
#include "engine/base/maths.h"
#include "game/shell/numbers.h"

#include <algorithm>
#include <cstdlib>
#include <limits>
#include <stdexcept>
#include <string>
#include <utility>

namespace Combat {
namespace {

// Characters in the order of the glyph sheet. The last ones are 万亿萬億만억.
constexpr std::u32string_view kCells =
    U"0123456789+-./%*ABCDEFGHIJKLMNOPQRSTUVWXYZ,\u4E07\u4EBF\u842C\u5104\uB9CC\uC5B5";

// Glyph cells of the decimal point and of the abbreviations for large numbers (K, M, 万) in the player's language.
struct NumberSymbols {
  struct Unit {
    int size, cell; // such as 1000 and the cell of K
  };
  int point = 0;
  std::vector<Unit> units; // the largest first
};

// Converts just the first character of the text; value() throws if the sheet lacks it.
int cellOf(std::string_view character) {
  std::size_t first = 0;
  return DamageNumberHelper::GetIndex(engine::nextCharacter(character, first)).value();
}

const NumberSymbols& numberSymbols() {
  static NumberSymbols symbols;
  static const Numbers::Symbols* builtFrom = nullptr;
  const Numbers::Symbols& language = Numbers::CurrentSymbols();
  // Compares addresses: the cells are rebuilt when CurrentSymbols returns another object.
  if (std::exchange(builtFrom, &language) == &language) return symbols;
  symbols = {.point = cellOf(language.point)};
  for (const auto& [size, name] : language.units)
    if (size <= 1e9f) symbols.units.push_back({engine::toInt(size), cellOf(name)}); // larger units don't fit an int
  return symbols;
}

} // namespace

std::optional<int> DamageNumberHelper::GetIndex(char32_t character) {
  if (character >= 'a' && character <= 'z') character -= 'a' - 'A';
  const std::size_t cell = kCells.find(character);
  return cell == kCells.npos ? std::nullopt : std::optional(int(cell));
}

std::vector<int> DamageNumberHelper::GetIndexByString(std::string_view text) {
  std::vector<int> indices;
  // Goes byte by byte, so the text must be ASCII: the bytes of a character such as 万 match no cell
  // and throw.
  for (const char character : text) {
    const std::optional<int> index = GetIndex(character);
    if (!index) throw std::invalid_argument(std::string("damage numbers have no glyph for ") + character);
    indices.push_back(*index);
  }
  return indices;
}

float DamageNumberHelper::GetWidth(int index) {
  static const int point = *GetIndex('.'), comma = *GetIndex(','), percent = *GetIndex('%'), letterI = *GetIndex('I'),
                   letterM = *GetIndex('M');
  if (index == point || index == comma || index == letterI) return 0.32f;
  if (index > comma && index < kMeltMark) return 0.8f;
  if (index == percent || index == letterM || index == kMeltMark) return 0.9f;
  return 0.58f;
}

engine::FrameList<int> DamageNumberHelper::GetIndexByNumber(int number) {
  FrameList<int> indices;
  // Drops the sign. The smallest int is raised by one first, because its positive value doesn't
  // fit an int.
  int remaining = std::abs(std::max(number, -std::numeric_limits<int>::max()));
  for (const NumberSymbols::Unit& unit : numberSymbols().units) {
    if (remaining < unit.size) continue;
    indices.push(unit.cell);
    // With K = 1000, 1299 yields K, 2, the point and 1, read as 1.2K: further decimals are cut
    // off, not rounded.
    indices.push(remaining / (unit.size / 10) % 10);
    indices.push(numberSymbols().point);
    remaining /= unit.size;
    break;
  }
  // Digits come first on the sheet, so a digit is its own cell. The push after the loop also gives
  // 0 its one digit.
  for (; remaining > 9; remaining /= 10) indices.push(remaining % 10);
  indices.push(remaining);
  return indices;
}

} // namespace Combat
