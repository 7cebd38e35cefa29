// Prototypes of the battle's entities, the rules by which their bodies push each other away, and the global entity.
#pragma once

#include "engine/physics/bodies.h"
#include "game/combat/world/singletons.h"

namespace Combat {

// Collision group of a body. It decides which other bodies push the body away:
// - Free: not pushed, and pushes nothing
// - Ordinary: pushed by Ordinary, Standing and Hero
// - Surrounding: monsters that surround the hero; only he pushes them
// - Standing: not pushed, but pushes others
// - Fence, Border: push only the hero
// - Hero: pushed by Standing, Fence and Border
enum class BodyGroup : uint8_t { Free, Ordinary, Surrounding, Standing, Fence, Border, Hero };

// Indexed by the group that is pushed, then by the group that pushes it.
extern const SeparationRule kSeparationRules[8][8];

// Creates the entity that holds the prototypes and request lists. GlobalInitialSystem then sets the battle up.
Entity MakeGlobalEntity(World& world);

} // namespace Combat
