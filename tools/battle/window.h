// The same battle on the screen at its own speed, by the simple player or by your own hand, with pause, single steps
// and its figures in a corner.
#pragma once

#include "tools/battle/session.h"

BattleResult playInWindow(const BattleOptions& options);
