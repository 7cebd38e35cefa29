// What a hero can do to his enemies besides hurting them.
#pragma once

#include "engine/ecs/world.h"
#include "game/combat/actors/enums.h"

namespace Combat {

// Whether anything that he has now brings the status: his gun, a skill with all that it leads to, a buff that his
// bullets pass on. Not while the night forbids it. It takes a moment: for windows, not for frames.
bool CanInflict(engine::World& world, engine::Entity hero, EBuffId status);

} // namespace Combat
