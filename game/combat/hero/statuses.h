// Determines which statuses, such as fire or ice, a hero can inflict on enemies.
#pragma once

#include "engine/ecs/world.h"
#include "game/combat/actors/enums.h"

namespace Combat {

// Returns whether the hero's gun, skills (including all skills that these cast) or bullet buffs can inflict the status,
// and the mission does not disable it. Slow: call it for windows, not every frame.
bool CanInflict(engine::World& world, engine::Entity hero, EBuffId status);

} // namespace Combat
