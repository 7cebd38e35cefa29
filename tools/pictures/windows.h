// Windows as the game opens them, for a player who has come far.
#pragma once

#include "engine/device/device.h"

#include <string>
#include <string_view>

namespace pictures {

bool isWindow(const std::string& name); // there is an example of that class

// The whole game runs behind them, for a player of its own. An empty text, or what keeps it from starting.
std::string openGame(engine::BackEnd backEnd);
void closeGame();
bool openWindow(const std::string& name);
void closeWindows();

} // namespace pictures
