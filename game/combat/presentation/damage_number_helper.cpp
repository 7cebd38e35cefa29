#include "game/combat/presentation/damage_number_helper.h"

#include <algorithm>
#include <cstdlib>
#include <limits>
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

float DamageNumberHelper::GetWidth(int index) {
  static const int point = *GetIndex('.'), percent = *GetIndex('%'), i = *GetIndex('I'), m = *GetIndex('M');
  if (index == point || index == i) return 0.32f;
  if (index == percent || index == m || index == kMeltMark) return 0.9f;
  return 0.58f;
}

engine::Temp<int> DamageNumberHelper::GetIndexByNumber(int number) {
  constexpr struct {
    int size;
    char letter;
  } units[] = {{1'000'000'000, 'B'}, {1'000'000, 'M'}, {1'000, 'K'}};
  Temp<int> indices;
  int whole = std::abs(std::max(number, -std::numeric_limits<int>::max()));
  for (const auto& unit : units) {
    if (whole < unit.size) continue;
    indices.push(*GetIndex(unit.letter));
    indices.push(whole / (unit.size / 10) % 10);
    indices.push(*GetIndex('.'));
    whole /= unit.size;
    break;
  }
  for (; whole > 9; whole /= 10) indices.push(whole % 10);
  indices.push(whole);
  return indices;
}

} // namespace Combat
