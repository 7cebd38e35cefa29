// What the battle's entities are copied from, which of their bodies give way to each other, and the global entity.
#pragma once

#include "engine/physics/bodies.h"
#include "game/combat/world/singletons.h"

namespace Combat {

// How a body behaves in a crowd.
enum class BodyGroup : uint8_t { Free, Ordinary, Surrounding, Standing, Fence, Border, Hero };

// By the group that gives way and the one it meets.
extern const SeparationRule kSeparationRules[8][8];

// What a battle begins with: the entity with the templates and the request lists, still to be set up.
Entity MakeGlobalEntity(World& world);

} // namespace Combat
