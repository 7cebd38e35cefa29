// Renders sound effects from their recipes, and music from its scores.
#pragma once

#include "tools/pack/builder.h"

namespace pack {

void addSounds(Builder& builder);

} // namespace pack
