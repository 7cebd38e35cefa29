// The order in which the battle's systems run, frame after frame.
#pragma once

#include "engine/ecs/world.h"

namespace Combat {
using namespace engine;

// At the beginning of a frame: requests are served, new entities are set up.
void RunInitialisation(World& world, float delta);
// After the views have had their step: everything moves, hits, dies.
void RunSimulation(World& world);

} // namespace Combat
