// Opens windows as the game does, for a player who has played for half a year.
#pragma once

#include "engine/device/device.h"

#include <string>
#include <string_view>

namespace pictures {

bool isWindow(const std::string& name); // whether there is an example of this name

// Starts the game with a temporary folder for the player's files. Returns an error message, empty on success.
std::string openGame(engine::BackEnd backEnd);
void closeGame();
bool openWindow(const std::string& name);
void closeWindows();

} // namespace pictures
