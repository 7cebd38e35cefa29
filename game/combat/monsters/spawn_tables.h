// Spawn tables of the current mission, rebuilt when the battle starts: timeline, monster pools and templates.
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

// Returns the drop chances and the distance from the hero for a kind of spawn template; all 0 if the table lacks them.
const SpawnParamConfig& GetSpawnParam(World&, ESpawnTemplate);
// Returns the ids of the spawn templates that a mission template adds in one wave. Ids below 1 mean "no template".
std::vector<int> GetMissionTemplate(World&, int id, int waveId);
// Returns the row of the spawn template with this id, or null if there is none.
const SpawnTemplateConfig* GetSpawnTemplateTab(World&, int id);
// Returns the monster ids that a pool holds for one purpose.
const std::vector<int>& GetMonsterPool(World&, int poolId, ESpawnPoolType);

// Return how much experience and gold should have dropped by the given mission second.
float GetWantExp(World&, int second);
float GetWantGold(World&, int second);

} // namespace CacheHelper
} // namespace Combat
