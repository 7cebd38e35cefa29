// Damage, or a hand, may leave numbers in a stored record that no game can reach. They are brought back to where the
// rules can count with them: a sum never overflows, and no time lies behind the century.
#pragma once

struct FightStruct;
struct FightTempData;
struct PlayerData;

namespace RecordBounds {

void Apply(PlayerData& data);
void Apply(FightStruct& fight);
void Apply(FightTempData& statistics);

} // namespace RecordBounds
