// The privacy page for players: what the game and its service store, and why.
#pragma once

#include <string>
#include <string_view>

std::string privacyPage(std::string_view language); // "de_DE"; English if there is no such page
