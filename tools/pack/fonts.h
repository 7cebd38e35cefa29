// Fonts from the system's packages and from npm, the large ones cut down to the characters in use.
#pragma once

#include "tools/pack/builder.h"

namespace pack {

void addFonts(Builder& builder, const fs::path& modules);

} // namespace pack
