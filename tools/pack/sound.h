// Effects from their recipes, music from its scores.
#pragma once

#include "tools/pack/builder.h"

namespace pack {

void addSounds(Builder& builder);

} // namespace pack
