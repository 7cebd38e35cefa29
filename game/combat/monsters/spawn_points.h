// Making spawn points: what the timeline and the density check have in common.
#pragma once

#include "game/combat/monsters/spawn.h"

#include <vector>

namespace Combat {
struct SpawnParamConfig;

// The area for a distance from the hero: a ring, or on a map with borders the two ends of the corridor.
SpawnArea spawnAreaAt(World&, float distance);
// One monster somewhere in that area.
SpawnMonsterPoint singleMonsterAt(World&, float distance);

// The ids that a row of the timeline draws its ordinary monsters from.
std::vector<int> normalPool(World&, const TimelineTable& row);
// One id for each place in `slots`; all ids when there are no slots.
std::vector<int> monsterIdsFor(const std::vector<int>& slots, const std::vector<int>& pool);

// A record to be completed. Drop weights are divided by their chance, so that rare drops are worth more.
SpawnMonsterProperties spawnPoint(World&, int id, ESpawnMode, ESpawnTemplate, float startTime, float hp, float waveHp,
                                  const SpawnParamConfig& drops);
// The wall round a boss's arena, which falls when the boss's spawn point ends.
SpawnMonsterProperties fencePoint(int id, float startTime, int bossPointId);
inline constexpr int kFenceMonster = 501; // and 502 for the sides

void addSpawnPoint(World&, const SpawnMonsterProperties&, const std::vector<int>& monsterIds);

} // namespace Combat
