// Creates spawn points, for SpawnTimelineInitSystem and SpawnDynamicSystem.
#pragma once

#include "game/combat/monsters/spawn.h"

#include <vector>

namespace Combat {
struct SpawnParamConfig;

// Returns the area in which monsters appear at the given distance from the hero: a ring, or both ends of the corridor
// on a corridor map.
SpawnArea spawnAreaAt(World&, float distance);
// Returns the parameters of a spawn point that creates one monster at the given distance from the hero.
SpawnMonsterPoint makeSingleMonsterPoint(World&, float distance);

// Returns the pool from which a timeline row takes its ordinary monsters, chosen at random if the row has several.
std::vector<int> pickNormalPool(World&, const TimelineTable& row);
// Returns the pool's monster ids at the given indices, or the whole pool if there are no indices.
std::vector<int> selectMonsterIds(const std::vector<int>& indices, const std::vector<int>& pool);

// Returns a spawn point. The caller still has to set the parameters of its mode: PointData, FormationData or
// LinearData. Drop factors are divided by the drop chance, so that rare drops are worth more.
SpawnMonsterProperties makeSpawnPoint(World&, int id, ESpawnMode, ESpawnTemplate, float startTime, float hp,
                                      float waveHp, const SpawnParamConfig& dropParams);
// Returns the spawn point of the fence around a boss's arena. The fence disappears when the boss's spawn point ends.
SpawnMonsterProperties makeFencePoint(int id, float startTime, int bossPointId);
inline constexpr int kFenceMonsterId = 501; // fences above and below; the id of those on the sides is 502

void addSpawnPoint(World&, const SpawnMonsterProperties&, const std::vector<int>& monsterIds);

} // namespace Combat
