// Converts the whole timeline of the mission to spawn points with a start time, once at the beginning of a battle.
#include "engine/base/log.h"
#include "engine/base/maths.h"
#include "engine/base/text.h"
#include "game/combat/actors/buff_helper.h"
#include "game/combat/hero/hero.h"
#include "game/combat/monsters/formations.h"
#include "game/combat/monsters/spawn_points.h"
#include "game/combat/monsters/spawn_tables.h"
#include "game/combat/monsters/systems.h"
#include "game/combat/world/config.h"
#include "game/combat/world/singletons.h"
#include "game/combat/world/systems.h"

#include <algorithm>
#include <cmath>

namespace Combat {
namespace {

// Waits for the mission's buffs, which change the number of monsters: skills add them to the hero in the first frames.
constexpr float kWaitSeconds = 0.5f;
constexpr int kWaitFrames = 16;
constexpr float kLastWaveSeconds = 20;
// Limit far above what a mission needs, so that a mistake in a table or a saved fight cannot flood the battle.
constexpr int kMaxSpawnPoints = 10000;

struct TimelineExpansion {
  World& world;
  const GlobalData& data;
  float startedAt;      // mission second
  int lastId = 0;       // id of the last spawn point
  int pointCount = 0;   // spawn points, notices included
  int metBosses = 0;    // bosses that had appeared before the fight was saved
  double expDrops = 0;  // monsters that may drop experience
  double goldDrops = 0; // monsters that may drop gold
};

float missionBuff(TimelineExpansion& expansion, BuffType type) {
  return BuffHelper::GetBuffResult(expansion.world, expansion.world.singletonEntity<LocalPlayerTag>(), type).AddFactor;
}

bool canAddPoint(TimelineExpansion& expansion) {
  if (++expansion.pointCount <= kMaxSpawnPoints) return true;
  log(Log::Error, "too many spawn points: the rest of the timeline is skipped");
  return false;
}

void add(TimelineExpansion& expansion, const SpawnMonsterProperties& point, const std::vector<int>& monsterIds,
         int monsters) {
  if (!canAddPoint(expansion)) return;
  addSpawnPoint(expansion.world, point, monsterIds);
  if (point.ExpDropProb > 0) expansion.expDrops += monsters;
  if (point.GoldDropProb > 0) expansion.goldDrops += monsters;
}

void addNotice(TimelineExpansion& expansion, float second, EBattleNotice notice) {
  SpawnMonsterProperties point;
  point.Mode = ESpawnMode::BattleNotice;
  point.StartTime = second;
  point.NoticeId = notice;
  if (canAddPoint(expansion)) addSpawnPoint(expansion.world, point, {});
}

// ---- The stream of ordinary monsters between two rows of the timeline

void addNormalWave(TimelineExpansion& expansion, const TimelineTable& row, float seconds, float& windowStart) {
  const float bonus = missionBuff(expansion, BuffType::MissionBuff_SmallCount);
  int count = row.Count;
  if (bonus > 0) count = toInt(BuffHelper::CalcFactor(static_cast<float>(count), bonus));
  if (count < 1) return;

  const float start = windowStart;
  windowStart += seconds;
  if (expansion.startedAt > windowStart) return;
  const float timeFactor = expansion.world.singleton<GlobalTime>()->TimeFactor;
  float share = timeFactor > 0 ? timeFactor : 1;
  if (expansion.startedAt > start) share *= (windowStart - expansion.startedAt) / seconds;

  const SpawnParamConfig& params = CacheHelper::GetSpawnParam(expansion.world, ESpawnTemplate::Normal);
  const float waveHp = row.SmallHpFac > 0 ? row.Hp * row.SmallHpFac : row.Hp;
  SpawnMonsterProperties point = spawnPoint(expansion.world, ++expansion.lastId, ESpawnMode::Linear,
                                            ESpawnTemplate::Normal, start, row.Hp, waveHp, params);
  point.LinearData.Area = spawnAreaAt(expansion.world, params.dist);
  point.LinearData.Area.RandomRange = 1;
  point.LinearData.TotalSec = seconds * share;
  point.LinearData.WaveCount = toInt(std::ceil(share * static_cast<float>(count)));
  point.LinearData.StartCount = 1;
  point.TimelineId = row.Id;
  point.ExtraScale = row.SmallHpFac > 0 ? row.SmallHpFac / 20 : 0;
  add(expansion, point, monsterIdsFor(row.MonsterIdIndex, normalPool(expansion.world, row)), count);
}

// ---- Templates: elites, bosses, boxes, groups, notices

struct TemplateWave {
  const SpawnTemplateConfig& row;
  const SpawnParamConfig& params;
  const std::vector<int>& monsterIds;
  float second;
  float baseHp;
};

SpawnMonsterProperties pointOf(TimelineExpansion& expansion, const TemplateWave& wave, ESpawnMode mode) {
  SpawnMonsterProperties point = spawnPoint(expansion.world, ++expansion.lastId, mode, wave.row.API, wave.second,
                                            wave.row.HpFac * wave.baseHp, wave.baseHp, wave.params);
  point.MoveConfig = wave.row.MoveConfig;
  return point;
}

// Adds one point for each monster. Bosses and elites are numbered across all waves of their template.
void addSingles(TimelineExpansion& expansion, const TemplateWave& wave, ECreatureType type, int count, int& bossCount) {
  for (int i = 0; i < count && expansion.pointCount < kMaxSpawnPoints; ++i) {
    SpawnMonsterProperties point = pointOf(expansion, wave, ESpawnMode::RandomPoint);
    point.PointData = singleMonsterAt(expansion.world, wave.params.dist);
    point.CreatureType = type;
    const bool first = bossCount == 0;
    if (type == ECreatureType::Elite || type == ECreatureType::Boss) point.BossIdx = ++bossCount;
    const ESpawnTemplate kind = wave.row.API;
    if (kind >= ESpawnTemplate::DailyBoss1)
      point.DailyBossId = 1 + static_cast<int>(kind) - static_cast<int>(ESpawnTemplate::DailyBoss1);
    if (first && kind == ESpawnTemplate::Elite) addNotice(expansion, wave.second, EBattleNotice::Elite);
    add(expansion, point, wave.monsterIds, 1);
    if (first && (kind == ESpawnTemplate::Boss || kind >= ESpawnTemplate::DailyBoss1)) {
      addNotice(expansion, wave.second, EBattleNotice::Boss);
      add(expansion, fencePoint(++expansion.lastId, wave.second, point.Id), {kFenceMonster}, 0);
    }
  }
}

void addGroup(TimelineExpansion& expansion, const TemplateWave& wave, float spacing, bool moveLeft) {
  SpawnMonsterProperties point = pointOf(expansion, wave, ESpawnMode::RandomPointGroup);
  point.PointData = {spawnAreaAt(expansion.world, wave.params.dist), wave.row.Count, 0, spacing};
  point.PointData.Area.OverDist = 0;
  point.MoveLeft = moveLeft;
  add(expansion, point, wave.monsterIds, wave.row.Count);
}

void addSurround(TimelineExpansion& expansion, const TemplateWave& wave) {
  const SpawnArea area = spawnAreaAt(expansion.world, wave.row.Radius);
  float spacing = wave.row.DistInterval > 0 ? wave.row.DistInterval : 1;
  if (area.Shape == ESpawnShape::Ellipse) spacing = spacing / wave.row.Radius * kToDegrees;
  SpawnMonsterProperties point = pointOf(expansion, wave, ESpawnMode::Formation);
  point.FormationData.Shape = area.Shape;
  point.FormationData.SplitInterval = spacing;
  point.FormationData.Width = area.Width;
  point.FormationData.Height = area.Height;
  point.FormationData.DelayDestroy = wave.row.ContTime;
  point.BanSummonTarget = true;
  add(expansion, point, wave.monsterIds,
      CreatureHelper::GetFormationMonsterCount(area.Shape, spacing, area.Width, area.Height));
}

int extraCount(TimelineExpansion& expansion, BuffType type) { return std::max(toInt(missionBuff(expansion, type)), 0); }

int bossesIn(TimelineExpansion& expansion, ESpawnTemplate kind) {
  if (kind == ESpawnTemplate::Boss) return 1 + extraCount(expansion, BuffType::MissionBuff_BossCount);
  return kind == ESpawnTemplate::Boss2 || kind == ESpawnTemplate::Boss3 || kind >= ESpawnTemplate::DailyBoss1 ? 1 : 0;
}

void addWave(TimelineExpansion& expansion, const TemplateWave& wave, int& bossCount) {
  if (const int bosses = bossesIn(expansion, wave.row.API); bosses > 0)
    return addSingles(expansion, wave, ECreatureType::Boss, bosses, bossCount);
  switch (wave.row.API) {
  case ESpawnTemplate::Normal: return addSingles(expansion, wave, ECreatureType::Small, wave.row.Count, bossCount);
  case ESpawnTemplate::Box: return addSingles(expansion, wave, ECreatureType::Box, wave.row.Count, bossCount);
  case ESpawnTemplate::Elite:
  case ESpawnTemplate::EliteBoss:
    return addSingles(expansion, wave, ECreatureType::Elite,
                      wave.row.Count + extraCount(expansion, BuffType::MissionBuff_EliteCount), bossCount);
  case ESpawnTemplate::Rush:
    return addGroup(expansion, wave, 0.6f, expansion.world.singleton<RandomSeeds>()->raw() & 1);
  case ESpawnTemplate::Group: return addGroup(expansion, wave, 0.5f, false);
  case ESpawnTemplate::Surround: return addSurround(expansion, wave);
  case ESpawnTemplate::NoticeLargeEnemy: return addNotice(expansion, wave.second, EBattleNotice::LargeEnemies);
  case ESpawnTemplate::NoticeTimeOver: return addNotice(expansion, wave.second, EBattleNotice::TimeOver);
  default: return;
  }
}

// Returns whether all bosses of a past wave had appeared before the fight was saved. If not, the wave is repeated: a
// fight can be saved after a boss was announced, but before it appears.
bool bossesWereMet(TimelineExpansion& expansion, ESpawnTemplate kind, float second) {
  const int bosses = expansion.metBosses > 0 && second < expansion.startedAt ? bossesIn(expansion, kind) : 0;
  if (bosses == 0) return false;
  const int met = std::min(bosses, expansion.metBosses);
  expansion.metBosses -= met;
  return met == bosses;
}

void addTemplate(TimelineExpansion& expansion, int id, float startSecond, float baseHp) {
  const SpawnTemplateConfig* row = CacheHelper::GetSpawnTemplateTab(expansion.world, id);
  if (!row) return;
  const std::vector<int>& monsterIds =
      CacheHelper::GetMonsterPool(expansion.world, expansion.data.PoolId, row->PoolName);
  if (monsterIds.empty()) return;
  int waves = row->Wave;
  if (waves == -1) waves = toInt(std::ceil(expansion.world.singleton<DynamicGoldData>()->TotalGold / row->Interval));
  const SpawnParamConfig& params = CacheHelper::GetSpawnParam(expansion.world, row->API);
  int bossCount = 0;
  for (int i = 0; i < waves && expansion.pointCount < kMaxSpawnPoints; ++i) {
    const float second = row->Delay + startSecond + row->Interval * static_cast<float>(i);
    if (!bossesWereMet(expansion, row->API, second))
      addWave(expansion, {*row, params, monsterIds, second, baseHp}, bossCount);
  }
}

bool bringsBoss(TimelineExpansion& expansion, int id) {
  const SpawnTemplateConfig* row = CacheHelper::GetSpawnTemplateTab(expansion.world, id);
  return row && bossesIn(expansion, row->API) > 0;
}

// Returns whether a resumed fight adds a template again: those of the last 25 s, boxes, and bosses that have not
// appeared yet.
bool isRestored(TimelineExpansion& expansion, int id, float startSecond) {
  if (!expansion.data.IsResume || expansion.startedAt <= startSecond) return true;
  const SpawnTemplateConfig* row = CacheHelper::GetSpawnTemplateTab(expansion.world, id);
  if (!row) return false;
  if (bossesIn(expansion, row->API) > 0) return true;
  if (expansion.startedAt - 25 > startSecond) return row->API == ESpawnTemplate::Box;
  return row->API == ESpawnTemplate::Normal || row->API == ESpawnTemplate::Rush ||
         row->API == ESpawnTemplate::Surround || row->API == ESpawnTemplate::Group;
}

// Adds random templates until the row's budget is spent.
void addRandomTemplates(TimelineExpansion& expansion, const TimelineTable& row) {
  std::vector<const SpawnTemplateConfig*> candidates;
  for (const SpawnTemplateConfig& entry : *expansion.world.singleton<List<SpawnTemplateConfig>>())
    if (entry.Score >= 1 && std::ranges::count(entry.AllowMissionId, expansion.data.MissionId))
      candidates.push_back(&entry);
  std::ranges::stable_sort(candidates, std::greater{}, &SpawnTemplateConfig::Score);
  std::vector<int> picks;
  for (int budget = row.Score; budget >= 1;) {
    std::erase_if(candidates, [&](const SpawnTemplateConfig* entry) { return entry->Score > budget; });
    if (candidates.empty()) break;
    const auto pick =
        candidates.begin() + expansion.world.singleton<RandomSeeds>()->index(static_cast<uint32_t>(candidates.size()));
    picks.push_back((*pick)->id);
    budget -= (*pick)->Score;
    candidates.erase(pick);
  }
  for (const int id : picks) addTemplate(expansion, id, row.Sec, row.Hp);
}

// ---- A resumed fight

void addSavedMonsters(TimelineExpansion& expansion) {
  const List<TimelineTable>& rows = *expansion.world.singleton<List<TimelineTable>>();
  float waveHp = 1;
  for (const TimelineTable& row : rows)
    if (row.Sec <= expansion.startedAt) waveHp = row.Hp;
  for (const StartMonsters& group : *expansion.world.singleton<List<StartMonsters>>()) {
    ESpawnTemplate kind = ESpawnTemplate::Normal;
    if (group.Type == ECreatureType::Elite) kind = ESpawnTemplate::Elite;
    if (group.Type == ECreatureType::Boss) kind = ESpawnTemplate::Boss;
    if (group.Type == ECreatureType::Box) kind = ESpawnTemplate::Box;
    const SpawnParamConfig& params = CacheHelper::GetSpawnParam(expansion.world, kind);
    for (int i = 0; i < group.Count && expansion.pointCount < kMaxSpawnPoints; ++i) {
      SpawnMonsterProperties point =
          spawnPoint(expansion.world, ++expansion.lastId, ESpawnMode::RandomPoint, ESpawnTemplate::Normal,
                     expansion.startedAt + 1, group.HpFac, waveHp, params);
      point.PointData = singleMonsterAt(expansion.world, params.dist);
      point.CreatureType = group.Type;
      add(expansion, point, {group.Id}, 1);
    }
  }
}

void expand(World& world) {
  TimelineExpansion expansion{world, *world.singleton<GlobalData>(), world.singleton<GlobalTime>()->MissionTime};
  const List<TimelineTable>& rows = *world.singleton<List<TimelineTable>>();
  if (expansion.data.IsResume) expansion.metBosses = expansion.data.KillBoss;
  for (const StartMonsters& group : *world.singleton<List<StartMonsters>>())
    if (group.Type == ECreatureType::Boss) expansion.metBosses += group.Count;
  float windowStart = 0;
  for (std::size_t i = 0; i < rows.size(); ++i) {
    const TimelineTable& row = rows[i];
    addNormalWave(expansion, row, i + 1 < rows.size() ? rows[i + 1].Sec - row.Sec : kLastWaveSeconds, windowStart);

    const float second = row.Sec + 1;
    if (expansion.data.TemplateId >= 1)
      for (const int id : CacheHelper::GetMissionTemplate(world, expansion.data.TemplateId, row.Id))
        if (id >= 1 && isRestored(expansion, id, second)) addTemplate(expansion, id, second, row.Hp);
    const bool isPast = expansion.data.IsResume && expansion.startedAt > second;
    for (const int id : row.DefaultTemplate)
      if (!isPast || bringsBoss(expansion, id)) addTemplate(expansion, id, second, row.Hp);
    if (!isPast) addRandomTemplates(expansion, row);
  }
  addSavedMonsters(expansion);

  DynamicExpData& exp = *world.singleton<DynamicExpData>();
  DynamicGoldData& gold = *world.singleton<DynamicGoldData>();
  exp.AvgExp = expansion.expDrops > 0 ? static_cast<float>(exp.TotalExp / expansion.expDrops) : 0;
  gold.AvgGold = expansion.goldDrops > 0 ? static_cast<float>(gold.TotalGold / expansion.goldDrops) : 0;
  log(Log::Info, formatText("[动态经验] 平均掉落:{0} 总数:{1}", exp.AvgExp, exp.TotalExp));
  log(Log::Info, formatText("[动态金币] 平均掉落:{0} 总数:{1}", gold.AvgGold, gold.TotalGold));
  if (expansion.data.IsResume) {
    FactoryDropItemSystem::DropStartExp(world, vec3(0));
    FactoryDropItemSystem::DropStartGold(world, vec3(0));
  }
}

} // namespace

void SpawnTimelineInitSystem::run(World& world) {
  SpawnTimelineInitTag* waiting = world.singleton<SpawnTimelineInitTag>();
  if (!waiting) return;
  if (waiting->Timer < kWaitSeconds || waiting->Frames < kWaitFrames) {
    waiting->Timer += world.singleton<FrameTime>()->Delta;
    ++waiting->Frames;
    return;
  }
  expand(world);
  const Entity global = world.singletonEntity<SpawnTimelineInitTag>();
  world.initEnd.drop<SpawnTimelineInitTag>(global);
  world.initEnd.put(global, SpawnDensity{});
}

} // namespace Combat
