// Arabic for a renderer that draws letters from left to right in the order given: letters get the shapes that their
// neighbours ask for, then each laid-out line is turned round. Latin words, numbers and the tags of rich text stay
// whole.
#pragma once

#include <string>
#include <string_view>
#include <vector>

struct ArabicHelper {
  static bool HasArabicChar(std::string_view text);
  static std::string Convert(std::string_view text);
  // `lineinfo` holds the length of each line of the converted text, in UTF-16 units.
  static std::string Reverse(std::string_view text, const std::vector<int>& lineinfo);
};
