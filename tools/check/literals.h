// String literals in the game's code: texts that players see, and names of templates and pictures.
#pragma once

#include <filesystem>
#include <string>
#include <vector>

namespace check {

struct Literal {
  std::string text;
  std::string statement; // the statement up to the literal, without spaces
  std::string location;  // "game/ui/ui_tips.cpp:12"
};
std::vector<Literal> literalsIn(const std::filesystem::path& folder);

bool isChinese(std::string_view text); // true for all text ids, because they are Chinese

} // namespace check
