// Clamps numbers in stored records to a plausible range, in case the file was damaged or edited. This prevents
// overflows in sums, and times after the year 2100.
#pragma once

struct FightStruct;   // the saved state of a fight
struct FightTempData; // the statistics of a fight
struct PlayerData;

namespace RecordBounds {

void Apply(PlayerData& data);
void Apply(FightStruct& fight);
void Apply(FightTempData& statistics);

} // namespace RecordBounds
