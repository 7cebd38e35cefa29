// Win rates of simple players, by mission, difficulty and strength of the player.
#pragma once

#include "game/meta/data/enums.h"

#include <map>
#include <string>
#include <utility>

class WinRates {
public:
  // Each line of the file has a mission, a difficulty, and the strength that wins half of the battles. Throws if one is
  // invalid.
  explicit WinRates(const std::string& file);
  // Returns the chance to win, 0 to 1. `strength` is 1 for a new player. Throws if the file doesn't contain the
  // mission.
  float chance(int mission, EDifficult difficult, float strength) const;
  static float chance(float strengthForHalfWins, float strength); // `halfWinStrength` wins half of the battles

private:
  std::map<std::pair<int, int>, float> strengthsForHalfWins_;
};
