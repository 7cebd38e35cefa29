// Prototypes of the battle's entities, the rules that keep their bodies apart, and the global entity.
#pragma once

#include "engine/physics/bodies.h"
#include "game/combat/world/singletons.h"

namespace Combat {

// Collision group of a body. It decides which other bodies push it away.
enum class BodyGroup : uint8_t { Free, Ordinary, Surrounding, Standing, Fence, Border, Hero };

// Indexed by the group that gives way, then by the group that it overlaps.
extern const SeparationRule kSeparationRules[8][8];

// Creates the entity that holds the prototypes and request lists. GlobalInitialSystem then sets the battle up.
Entity MakeGlobalEntity(World& world);

} // namespace Combat
