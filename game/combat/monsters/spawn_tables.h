// Spawn tables of the current mission: built when the battle starts, used for the timeline, missing monsters and drops.
#pragma once

#include "game/combat/monsters/spawn.h"

#include <vector>

struct MissionParam;
struct SpawnTimelineDeploy;

namespace Combat {
struct SpawnParamConfig;

namespace CacheHelper {

void RebuildTimelineTab(World&, const std::vector<const SpawnTimelineDeploy*>& rows, float totalDropGold,
                        const MissionParam&);
void RebuildSpawnPool(World&, const MissionParam&);
void RebuildSpawnTemplate(World&);

// Returns an empty row if the template has none.
const SpawnParamConfig& GetSpawnParam(World&, ESpawnTemplate);
// Returns the spawn template ids of a mission template for one wave. Ids below 1 have to be skipped.
std::vector<int> GetMissionTemplate(World&, int id, int waveId);
const SpawnTemplateConfig* GetSpawnTemplateTab(World&, int id);
const std::vector<int>& GetMonsterPool(World&, int poolId, ESpawnPoolType);

// Return how much experience and gold should have dropped by the given mission second.
float GetWantExp(World&, int second);
float GetWantGold(World&, int second);

} // namespace CacheHelper
} // namespace Combat
