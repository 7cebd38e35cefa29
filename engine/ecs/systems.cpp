/*
 * Tests the needs right before each system's turn, so components added by earlier systems count.
 * Disabled components count too, as pools include them.
 */
#include "engine/ecs/systems.h"

#include "engine/base/log.h"

#include <algorithm>

namespace engine {

void runSystems(World& world, std::span<const System> phase) {
  for (const System& system : phase) {
    const auto missing = [&](const ComponentType* type) { return world.pools_[type->number]->count == 0; };
    if (std::none_of(system.needs.begin(), system.needs.end(), missing))
      guarded(system.name, [&] { system.run(world); });
  }
}

} // namespace engine
