// Prepares Arabic text for a renderer that draws characters from left to right. `Convert` replaces letters by the forms
// that fit their neighbours; `Reverse` then reorders each laid-out line. Latin words, numbers and rich text tags stay
// intact.
#pragma once

#include <string>
#include <string_view>
#include <vector>

struct ArabicHelper {
  static bool HasArabicChar(std::string_view text);
  static std::string Convert(std::string_view text);
  // `lineLengths` holds the length of each line of the converted text, in UTF-16 units.
  static std::string Reverse(std::string_view text, const std::vector<int>& lineLengths);
};
