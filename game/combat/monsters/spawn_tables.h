// The spawn tables of the mission being played: made at the battle's start, read by timeline, density and drops.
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

// Zeros when the kind has no row.
const SpawnParamConfig& GetSpawnParam(World&, ESpawnTemplate);
// Spawn templates of a mission template for one wave; ids below 1 are empty places.
std::vector<int> GetMissionTemplate(World&, int id, int waveId);
const SpawnTemplateConfig* GetSpawnTemplateTab(World&, int id);
const std::vector<int>& GetMonsterPool(World&, int poolId, ESpawnPoolType);

// What the battle wants to have dropped by that mission second, since its start.
float GetWantExp(World&, int second);
float GetWantGold(World&, int second);

} // namespace CacheHelper
} // namespace Combat
