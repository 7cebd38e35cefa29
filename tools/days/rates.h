// How often simple players win: each night and difficulty, by how strong the player is.
#pragma once

#include "game/meta/data/enums.h"

#include <map>
#include <string>
#include <utility>

class WinRates {
public:
  // Its lines: night, difficulty, and the strength that wins every other time. Throws when one is broken.
  explicit WinRates(const std::string& file);
  // 0 to 1. A strength of 1 is a new player's. Throws for a night that nobody has measured.
  float chance(int night, EDifficult difficult, float strength) const;
  static float chance(float halfWinStrength, float strength); // where "half" wins every other time

private:
  std::map<std::pair<int, int>, float> nights_;
};
