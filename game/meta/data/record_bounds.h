// Clamps numbers of stored records that no game can reach, because the file was damaged or edited. Sums of clamped
// numbers don't overflow, and no time is after the year 2100.
#pragma once

struct FightStruct;
struct FightTempData;
struct PlayerData;

namespace RecordBounds {

void Apply(PlayerData& data);
void Apply(FightStruct& fight);
void Apply(FightTempData& statistics);

} // namespace RecordBounds
