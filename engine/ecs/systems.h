// A phase of the frame is a table of systems, which run from top to bottom.
//
//   const System simulation[] = {
//       {"BulletHitSystem", BulletHitSystem::run, needs<GlobalTime, GlobalInitialized>()},
//       ...
//   };
//   runSystems(world, simulation);
#pragma once

#include "engine/ecs/world.h"

namespace engine {

struct System {
  const char* name;
  void (*run)(World&);
  std::span<const ComponentType* const> needs = {}; // the system is skipped unless each of these components exists
};

template<class... T> std::span<const ComponentType* const> needs() {
  static constexpr const ComponentType* types[] = {&componentType<T>...};
  return types;
}

// Runs the systems in order. If one throws, logs the error and continues with the next.
void runSystems(World& world, std::span<const System> phase);

} // namespace engine
