// Runs the battle's systems in a fixed order, once per frame.
#pragma once

#include "engine/ecs/world.h"

namespace Combat {
using namespace engine;

// Runs at the start of a frame: processes requests and sets up new entities.
void RunInitialisation(World& world, float delta);
// Runs after the `update` of scripts: moves creatures, applies hits and deaths, and updates what is displayed.
void RunSimulation(World& world);

} // namespace Combat
