// Runs the battle's systems in a fixed order, once per frame.
#pragma once

#include "engine/ecs/world.h"

namespace Combat {
using namespace engine;

// Runs at the start of a frame: processes requests and sets up new entities.
void RunInitialisation(World& world, float delta);
// Runs after the scripts of the views: movement, hits and deaths, then updates the views.
void RunSimulation(World& world);

} // namespace Combat
