// Copies the tables into the configuration that the battle reads.
#pragma once

#include "engine/ecs/world.h"

namespace Combat {

struct CacheInitialSystem {
  // Once a run, before the first battle: the configuration stands on an entity of its own, which outlives the battles.
  // False, after a log line, when the tables don't allow it; another try is possible then.
  static bool Build(engine::World& world);
};

} // namespace Combat
