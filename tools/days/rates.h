// Win rates of the battle bot, by mission, difficulty and strength of the hero.
#pragma once

#include "game/meta/data/enums.h"

#include <map>
#include <string>
#include <utility>

class WinRates {
public:
  // Each line of the file has a mission, a difficulty, and the strength that wins half of the battles. Throws if a line
  // is invalid.
  explicit WinRates(const std::string& file);
  // Returns the chance to win, 0 to 1. `strength` is 1 for a new player. Throws if the file has no line for the
  // mission.
  float chance(int mission, EDifficult difficult, float strength) const;
  // Returns the chance to win a battle that heroes with `strengthForHalfWins` win half of the time.
  static float chance(float strengthForHalfWins, float strength);

private:
  std::map<std::pair<int, int>, float> strengthsForHalfWins_;
};
