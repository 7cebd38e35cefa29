// How often simple players win: each night and difficulty, by how strong the player is against what it expects.
#pragma once

#include "game/meta/data/enums.h"

#include <map>
#include <string>
#include <utility>
#include <vector>

class WinRates {
public:
  // Its lines: night, difficulty, expected strength, and the shares won at each of the Factors. Throws when one is
  // broken.
  explicit WinRates(const std::string& file);
  // 0 to 1. A strength of 1 is a new player's. Throws for a night that nobody has measured.
  float chance(int night, EDifficult difficult, float strength) const;

private:
  static constexpr float Factors[] = {0.5f, 0.7f, 1, 1.4f};
  struct Night {
    float expected = 1;
    float won[std::size(Factors)]{};
  };
  std::map<std::pair<int, int>, Night> nights_;
};
