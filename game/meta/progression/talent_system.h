// The player's talents.
#pragma once

#include "game/meta/data/enums.h"

struct TalentSystem {
  static int GetLevel(ETalentId talent);
  static float GetValuePercent(ETalentId talent); // its bonus, as a fraction
};
