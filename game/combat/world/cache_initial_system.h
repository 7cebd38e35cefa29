// Copies the tables into the configuration that the battle reads.
#pragma once

#include "engine/ecs/world.h"

namespace Combat {

struct CacheInitialSystem {
  // Builds the configuration if it doesn't exist yet. It is stored on its own entity, which outlives the battles. If a
  // table is invalid, logs an error and returns false; the next call tries again.
  static bool Build(engine::World& world);
};

} // namespace Combat
