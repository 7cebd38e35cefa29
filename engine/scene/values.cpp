// Converts the texts of attributes to values.
#include "engine/base/text.h"
#include "engine/scene/behaviour.h"
#include "engine/scene/markup.h"

#include <array>

namespace engine {
namespace {

// Parses numbers that are separated by spaces. Returns their count, or 0 if there are more than N numbers or if a word
// is not a number.
template<std::size_t N> std::size_t parseNumbers(std::string_view text, std::array<float, N>& values) {
  // The count is tested before each write, so a surplus number can't write past the array.
  // Elements from the returned count on stay unset, and callers must not read them.
  std::size_t count = 0;
  for (const std::string_view word : words(text)) {
    const std::optional<float> number = parseFloat(word);
    if (!number || count == N) return 0;
    values[count++] = *number;
  }
  return count;
}

} // namespace

// Like the other overloads, leaves `value` unchanged when it returns false, so a default set by
// the caller survives a bad text.
bool fromText(std::string_view text, bool& value) {
  const bool yes = text == "yes" || text == "1" || text == "true";
  if (!yes && text != "no" && text != "0" && text != "false") return false;
  value = yes;
  return true;
}
bool fromText(std::string_view text, int& value) {
  const std::optional<int32_t> number = parseInt(text);
  if (number) value = *number;
  return number.has_value();
}
bool fromText(std::string_view text, float& value) {
  const std::optional<float> number = parseFloat(text);
  if (number) value = *number;
  return number.has_value();
}
// A single number counts for both axes: "5" gives {5, 5}, because count - 1 is then 0.
bool fromText(std::string_view text, vec2& value) {
  std::array<float, 2> n;
  const std::size_t count = parseNumbers(text, n);
  if (count) value = {n[0], n[count - 1]};
  return count > 0;
}
// Two numbers keep the old z: "1 2" turns {0, 0, 7} into {1, 2, 7}. One number is refused.
bool fromText(std::string_view text, vec3& value) {
  std::array<float, 3> n;
  const std::size_t count = parseNumbers(text, n);
  if (count < 2) return false;
  value = {n[0], n[1], count == 3 ? n[2] : value.z};
  return true;
}
// Tries the text as a color first; otherwise it needs exactly four numbers.
bool fromText(std::string_view text, vec4& value) {
  std::array<float, 4> n;
  if (const std::optional<vec4> color = colorOf(text)) return value = *color, true;
  if (parseNumbers(text, n) != 4) return false;
  value = {n[0], n[1], n[2], n[3]};
  return true;
}
// One number applies to all four sides. Two or three numbers are refused.
bool fromText(std::string_view text, Insets& value) {
  std::array<float, 4> n;
  const std::size_t count = parseNumbers(text, n);
  if (count == 1) value = {n[0], n[0], n[0], n[0]};
  else if (count == 4) value = {n[0], n[1], n[2], n[3]};
  return count == 1 || count == 4;
}
bool fromText(std::string_view text, std::string& value) {
  value = text;
  return true;
}

} // namespace engine
