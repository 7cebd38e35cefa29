/*
 * Fills the battle's timeline, pool and template lists from the configuration tables, and answers
 * lookups in them and in the cached configuration. Each Rebuild function clears and refills a list
 * that is a singleton of the world, so it has to run before the lookups that read that list. Some
 * lookups return pointers or references into these lists, which must not be kept across a rebuild.
 * An id that is not found gives an empty or default result or null.
 */
#include "game/combat/monsters/spawn_tables.h"

#include "engine/base/log.h"
#include "engine/base/text.h"
#include "game/combat/world/config.h"
#include "game/shell/battle_tables.h"
#include "game/shell/data_transfer.h"

namespace Combat::CacheHelper {
namespace {

// Returns the experience or gold that should have dropped by the given mission second: 0 at the start of the battle,
// and interpolated between the rows of the timeline.
float interpolateTotal(World& world, int second, float TimelineTable::*total) {
  const List<TimelineTable>* rows = world.singleton<List<TimelineTable>>();
  if (!rows || rows->empty()) return 0;
  const float now = static_cast<float>(second);
  const TimelineTable& first = (*rows)[0];
  // The total rises evenly from 0 to the first row: with 50 at second 10, second 4 gives 20. A
  // first row at second 0 has no such stretch, and the test avoids dividing by zero.
  if (now <= first.Sec) return first.Sec > 0 ? first.*total / first.Sec * now : first.*total;
  for (std::size_t i = 1; i < rows->size(); ++i) {
    const TimelineTable &from = (*rows)[i - 1], &to = (*rows)[i];
    // Rows must be in ascending order of Sec, as the first one that is not before now ends the
    // search. With 50 at second 10 and 90 at second 20, second 15 gives 70. Here now is later than
    // from.Sec, so the divisor is above 0.
    if (now <= to.Sec) return from.*total + (now - from.Sec) * (to.*total - from.*total) / (to.Sec - from.Sec);
  }
  // After the last row the total no longer grows.
  return (*rows)[rows->size() - 1].*total;
}

// Returns a list that contains only `id` if it is above 0, else the list `otherwise`.
std::vector<int> singleOr(int id, const std::vector<int>& otherwise) { return id > 0 ? std::vector{id} : otherwise; }

} // namespace

void RebuildTimelineTab(World& world, const std::vector<const SpawnTimelineDeploy*>& rows, float totalDropGold,
                        const MissionParam& mission) {
  List<TimelineTable>& table = *world.singleton<List<TimelineTable>>();
  table.clear();
  for (const SpawnTimelineDeploy* row : rows) {
    TimelineTable entry;
    entry.Id = row->id;
    entry.Sec = static_cast<float>(row->Sec);
    entry.Exp = static_cast<float>(DataTransfer::GetLevelExp(row->Level));
    // TotalGold is a running total and not the row's own share, so SpawnDynamicSystem takes the
    // difference between two rows.
    entry.TotalGold = row->GoldFac * totalDropGold;
    entry.Count = row->Count;
    entry.Hp = row->Hp;
    entry.SmallHpFac = row->SmallHpMul;
    entry.Speed = row->Speed;
    entry.Score = row->Score;
    entry.MonsterIdIndex = row->MonsterIdIndex;
    entry.DefaultTemplate = row->DefaultTemplate;
    entry.RandomNormalPool = row->RandomNormalPool;
    // The mission's pool is copied into each row, where pickNormalPool prefers it to all others if
    // it is not empty.
    entry.ForcePool = mission.NormalPool;
    table.push(std::move(entry));
  }
}

// A boss, special or elite id set by the mission replaces the matching list in every pool. The
// order of the lists has to follow the values of ESpawnPoolType, because GetMonsterPool uses the
// type as an index.
void RebuildSpawnPool(World& world, const MissionParam& mission) {
  List<SpawnPoolConfig>& table = *world.singleton<List<SpawnPoolConfig>>();
  table.clear();
  for (const SpawnMonsterPoolDeploy& row : SpawnMonsterPoolDeploy::GetTable())
    table.push({row.id,
                {row.normal, singleOr(mission.Boss1, row.boss1), singleOr(mission.Boss2, row.boss2),
                 singleOr(mission.Boss3, row.boss3), row.rush, row.surround, row.group,
                 singleOr(mission.Special1, row.special1), row.special2, singleOr(mission.Elite, row.elite),
                 row.elite_boss, row.bomb, row.surround_shoot, row.box}});
}

void RebuildSpawnTemplate(World& world) {
  List<SpawnTemplateConfig>& table = *world.singleton<List<SpawnTemplateConfig>>();
  table.clear();
  for (const SpawnTemplateDeploy& row : SpawnTemplateDeploy::GetTable())
    table.push(
        {row.id,
         row.Score,
         row.API,
         row.PoolName,
         row.Count,
         row.HpFac,
         row.Wave,
         row.Interval,
         row.Delay,
         row.Radius,
         row.DistInterval,
         row.ContTime,
         {row.MoveMode, row.MoveParam1, row.MoveParam2, row.MoveParam3, row.MoveParam4, row.MoveParam5, row.MoveParam6},
         row.AllowMissionId});
}

const SpawnParamConfig& GetSpawnParam(World& world, ESpawnTemplate spawnTemplate) {
  if (const SpawnParamConfig* row =
          world.singleton<CacheProperties>()->SpawnParamConfig.find(static_cast<int>(spawnTemplate)))
    return *row;
  log(Log::Error, formatText("cache GetSpawnParam error, id:{0}", enumName(spawnTemplate)));
  // Static, because the function returns a reference that must outlive the call.
  static const SpawnParamConfig none;
  return none;
}

std::vector<int> GetMissionTemplate(World& world, int id, int waveId) {
  const MissionTemplateConfig* row = world.singleton<CacheProperties>()->MissionTemplateConfig.find(id);
  if (!row) return {};
  std::vector<int> ids{row->wave_all, row->wave_all2};
  const int byWave[] = {row->wave2, row->wave3, row->wave4, row->wave5, row->wave6,
                        row->wave7, row->wave8, row->wave9, row->wave10};
  // Wave 3 takes index 1, which is wave3. Wave 1 gets only the two ids shared by all waves, and
  // wave 10 gets four in total.
  if (waveId >= 2 && waveId <= 10) ids.push_back(byWave[waveId - 2]);
  if (waveId == 10) ids.push_back(row->wave10_2);
  return ids;
}

// Returns null for an unknown id without logging, so callers have to check the result.
const SpawnTemplateConfig* GetSpawnTemplateTab(World& world, int id) {
  for (const SpawnTemplateConfig& entry : *world.singleton<List<SpawnTemplateConfig>>())
    if (entry.id == id) return &entry;
  return nullptr;
}

const std::vector<int>& GetMonsterPool(World& world, int poolId, ESpawnPoolType type) {
  static const std::vector<int> none;
  for (const SpawnPoolConfig& pool : *world.singleton<List<SpawnPoolConfig>>()) {
    if (pool.id != poolId) continue;
    const auto listIndex = static_cast<std::size_t>(type);
    // The bounds check guards against a type that has no list. That case is logged, while an
    // unknown pool id silently gives the empty list.
    if (listIndex < std::size(pool.MonsterIds)) return pool.MonsterIds[listIndex];
    log(Log::Error, formatText("GetMonsterPool error, id:{0}  type: + {1}", poolId, listIndex));
  }
  return none;
}

float GetWantExp(World& world, int second) { return interpolateTotal(world, second, &TimelineTable::Exp); }
float GetWantGold(World& world, int second) { return interpolateTotal(world, second, &TimelineTable::TotalGold); }

} // namespace Combat::CacheHelper
