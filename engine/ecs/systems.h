// A phase of the game's frame is a table of systems, run from top to bottom.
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
  std::span<const ComponentType* const> needs = {}; // while one of these has no entry, the system is skipped
};

template<class... T> std::span<const ComponentType* const> needs() {
  static constexpr const ComponentType* types[] = {&componentType<T>...};
  return types;
}

// A system that throws is logged under its name, and the next one follows.
void runSystems(World& world, std::span<const System> phase);

} // namespace engine
