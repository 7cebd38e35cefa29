// The privacy page for players: what the game and its service store, and why.
#pragma once

#include <string>
#include <string_view>

// Returns the privacy page for a language code such as "de_DE", or the English page if there is none.
std::string privacyPage(std::string_view language);
