// Plays a battle in a window at normal speed, with buttons for pause, single steps and speed, and with statistics. A
// bot or a person controls the hero.
#pragma once

#include "tools/battle/session.h"

BattleResult playInWindow(const BattleOptions& options);
