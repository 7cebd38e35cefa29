// Turns the record of a fight into what the battle is set up from.
#pragma once

#include "game/meta/data/fight.h"

// A saved record may come from another version of the game, or from somebody who has edited it: what the tables don't
// know is left out, and figures get their bounds. False when no battle can be made of it.
bool SanitizeFight(FightStruct& fight, FightTempData& statistics);

// Fills DataTransfer::Params.
void SetUpFight(const FightStruct& fight, const FightTempData& statistics);
