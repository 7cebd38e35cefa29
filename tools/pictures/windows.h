// Windows as the game opens them, in languages that have no texts yet as well.
#pragma once

#include <string>
#include <string_view>

namespace pictures {

bool isWindow(const std::string& name); // there is an example of that class

// The whole game runs behind them, for a player of its own. An empty text, or what keeps it from starting.
std::string openGame();
void closeGame();
bool openWindow(const std::string& name);
void closeWindows();

// "de_DE" imitates the length of German texts, "ar_AE" lets them run from right to left.
void speak(std::string_view branch);

} // namespace pictures
