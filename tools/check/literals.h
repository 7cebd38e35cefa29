// The texts in the game's sources: what the code says to players, and which templates and pictures it names.
#pragma once

#include <filesystem>
#include <string>
#include <vector>

namespace check {

struct Literal {
  std::string text;
  std::string statement; // the code before it
  std::string location;  // "game/ui/ui_tips.cpp:12"
};
std::vector<Literal> literalsIn(const std::filesystem::path& folder);

bool isChinese(std::string_view text); // text ids are

} // namespace check
