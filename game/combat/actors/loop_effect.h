// Looping effects that stay on an entity until they are ended, such as a shield or a muzzle flame.
#pragma once

#include "engine/ecs/world.h"

namespace Combat::LoopEffect {
using namespace engine;

// Starts an effect and returns its id, or 0 if resourceId is 0.
uint32_t Start(World& world, Entity owner, int resourceId);
// Ends the effect and sets uid to 0.
void End(World& world, Entity owner, uint32_t& uid);

} // namespace Combat::LoopEffect
