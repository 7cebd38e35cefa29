// Converts a fight record into the parameters of a battle.
#pragma once

#include "game/meta/data/fight.h"

// Removes unknown ids from a saved fight and clamps its numbers, because it may come from another version of the game
// or have been edited. Returns false if no battle can be started from it.
bool SanitizeFight(FightStruct& fight, FightTempData& statistics);

// Fills DataTransfer::Params, from which the battle is set up.
void SetUpFight(const FightStruct& fight, const FightTempData& statistics);
