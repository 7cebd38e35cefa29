// Builds the game's fonts from system and npm packages. Large fonts are reduced to the characters in use.
#pragma once

#include "tools/pack/builder.h"

namespace pack {

void addFonts(Builder& builder, const fs::path& nodeModules);

} // namespace pack
