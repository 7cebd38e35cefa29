// Creates spawn points, for SpawnTimelineInitSystem and SpawnDynamicSystem.
#pragma once

#include "game/combat/monsters/spawn.h"

#include <vector>

namespace Combat {
struct SpawnParamConfig;

// Returns the spawn area at a distance from the hero: a ring, or both ends of the corridor if the map is one.
SpawnArea spawnAreaAt(World&, float distance);
// Returns the data of a point that creates one monster in that area.
SpawnMonsterPoint makeSingleMonsterPoint(World&, float distance);

// Returns the monster ids from which a timeline row chooses its ordinary monsters.
std::vector<int> pickNormalPool(World&, const TimelineTable& row);
// Returns the pool's id at each index in `slots`, or the whole pool if `slots` is empty.
std::vector<int> selectMonsterIds(const std::vector<int>& indices, const std::vector<int>& pool);

// Returns a spawn point without the data of its mode, which the caller adds. Drop factors are divided by the drop
// chance, so that rare drops are worth more.
SpawnMonsterProperties makeSpawnPoint(World&, int id, ESpawnMode, ESpawnTemplate, float startTime, float hp,
                                      float waveHp, const SpawnParamConfig& dropParams);
// Returns the spawn point of the wall around a boss's arena. The wall dies when the boss's spawn point ends.
SpawnMonsterProperties makeFencePoint(int id, float startTime, int bossPointId);
inline constexpr int kFenceMonsterId = 501; // and 502 for the sides

void addSpawnPoint(World&, const SpawnMonsterProperties&, const std::vector<int>& monsterIds);

} // namespace Combat
