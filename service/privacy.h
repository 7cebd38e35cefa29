// What the game and its service do with what they know about a player, for him to read.
#pragma once

#include <string>
#include <string_view>

std::string privacyPage(std::string_view language); // "de_DE"; in English when there is no such page
