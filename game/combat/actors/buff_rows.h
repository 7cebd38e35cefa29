// What a buff writes onto its master, by its type.
#pragma once

#include "game/combat/actors/buffs.h"
#include "game/combat/world/config.h"

#include <optional>

namespace Combat {

// The modifier of a buff; none for types that pass ids on or have rules of their own.
std::optional<BuffData> ModifierOf(const BuffConfig& config);
// The ids that a buff lets its master pass on; none for all other types.
std::optional<BuffAppendData> PassedOnBy(const BuffConfig& config);

} // namespace Combat
