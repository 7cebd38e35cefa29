// Effects that stay on an entity until somebody ends them: a shield, a muzzle flame, the glow of a charge.
#pragma once

#include "engine/ecs/world.h"

namespace Combat::LoopEffect {
using namespace engine;

// Its id; 0 when there is no such effect.
uint32_t Start(World& world, Entity owner, int resourceId);
// Clears the id.
void End(World& world, Entity owner, uint32_t& uid);

} // namespace Combat::LoopEffect
