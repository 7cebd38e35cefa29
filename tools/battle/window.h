// Plays a battle in a window at normal speed, with buttons for pause, single steps and speed, and with statistics. The
// simple player or a person controls the hero.
#pragma once

#include "tools/battle/session.h"

BattleResult playInWindow(const BattleOptions& options);
