// Renders sound effects from recipes in JSON, and music from Python scripts that write its notes.
#pragma once

#include "tools/pack/builder.h"

namespace pack {

void addSounds(Builder& builder);

} // namespace pack
