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

// The conversion waits this long for the mission's modifiers, which change the number of monsters. Skills add them to
// the hero as buffs in the first frames.
constexpr float kWaitSeconds = 0.5f;
constexpr int kWaitFrames = 16;
constexpr float kLastWaveSeconds = 20; // duration of the wave after the last row
// Limit far above what a mission needs, so that a mistake in a table or a saved fight cannot flood the battle.
constexpr int kMaxSpawnPoints = 10000;

// Progress of the conversion from the timeline to spawn points.
struct TimelineConversion {
  World& world;
  const GlobalData& data;
  float battleStart;           // mission second at which the battle starts; above 0 if it resumes a saved fight
  int lastId = 0;              // id of the last spawn point
  int pointCount = 0;          // number of spawn points, including those that only show a notice
  int appearedBosses = 0;      // number of bosses that had appeared before the fight was saved
  double monstersWithExp = 0;  // number of monsters so far that may drop experience
  double monstersWithGold = 0; // number of monsters so far that may drop gold
};

// Returns the factor of a mission modifier. The modifiers are stored as buffs of the hero.
float heroBuffFactor(TimelineConversion& conversion, BuffType type) {
  return BuffHelper::GetBuffResult(conversion.world, conversion.world.singletonEntity<LocalPlayerTag>(), type)
      .AddFactor;
}

// Counts one more spawn point. Returns false if that exceeds the limit.
bool reservePoint(TimelineConversion& conversion) {
  if (++conversion.pointCount <= kMaxSpawnPoints) return true;
  log(Log::Error, "too many spawn points: the rest of the timeline is skipped");
  return false;
}

void addPoint(TimelineConversion& conversion, const SpawnMonsterProperties& point, const std::vector<int>& monsterIds,
              int monsterCount) {
  if (!reservePoint(conversion)) return;
  addSpawnPoint(conversion.world, point, monsterIds);
  if (point.ExpDropProb > 0) conversion.monstersWithExp += monsterCount;
  if (point.GoldDropProb > 0) conversion.monstersWithGold += monsterCount;
}

void addNotice(TimelineConversion& conversion, float second, EBattleNotice notice) {
  SpawnMonsterProperties point;
  point.Mode = ESpawnMode::BattleNotice;
  point.StartTime = second;
  point.NoticeId = notice;
  if (reservePoint(conversion)) addSpawnPoint(conversion.world, point, {});
}

// ---- The stream of ordinary monsters between two rows of the timeline

void addNormalWave(TimelineConversion& conversion, const TimelineTable& row, float seconds, float& nextWaveStart) {
  const float countBonus = heroBuffFactor(conversion, BuffType::MissionBuff_SmallCount);
  int count = row.Count;
  if (countBonus > 0) count = toInt(BuffHelper::CalcFactor(static_cast<float>(count), countBonus));
  if (count < 1) return;

  const float waveStart = nextWaveStart;
  nextWaveStart += seconds;
  if (conversion.battleStart > nextWaveStart) return;
  const float timeFactor = conversion.world.singleton<GlobalTime>()->TimeFactor;
  float lengthFactor = timeFactor > 0 ? timeFactor : 1;
  if (conversion.battleStart > waveStart) lengthFactor *= (nextWaveStart - conversion.battleStart) / seconds;

  const SpawnParamConfig& params = CacheHelper::GetSpawnParam(conversion.world, ESpawnTemplate::Normal);
  const float waveHp = row.SmallHpFac > 0 ? row.Hp * row.SmallHpFac : row.Hp;
  SpawnMonsterProperties point = makeSpawnPoint(conversion.world, ++conversion.lastId, ESpawnMode::Linear,
                                                ESpawnTemplate::Normal, waveStart, row.Hp, waveHp, params);
  point.LinearData.Area = spawnAreaAt(conversion.world, params.dist);
  point.LinearData.Area.RandomRange = 1;
  point.LinearData.TotalSec = seconds * lengthFactor;
  point.LinearData.WaveCount = toInt(std::ceil(lengthFactor * static_cast<float>(count)));
  point.LinearData.StartCount = 1;
  point.TimelineId = row.Id;
  point.ExtraScale = row.SmallHpFac > 0 ? row.SmallHpFac / 20 : 0;
  addPoint(conversion, point, selectMonsterIds(row.MonsterIdIndex, pickNormalPool(conversion.world, row)), count);
}

// ---- Templates: elites, bosses, boxes, groups, notices

// One wave of a spawn template.
struct TemplateWave {
  const SpawnTemplateConfig& row;
  const SpawnParamConfig& params;
  const std::vector<int>& monsterIds;
  float startSecond;
  float baseHp;
};

SpawnMonsterProperties makePoint(TimelineConversion& conversion, const TemplateWave& wave, ESpawnMode mode) {
  SpawnMonsterProperties point =
      makeSpawnPoint(conversion.world, ++conversion.lastId, mode, wave.row.API, wave.startSecond,
                     wave.row.HpFac * wave.baseHp, wave.baseHp, wave.params);
  point.MoveConfig = wave.row.MoveConfig;
  return point;
}

// Adds one spawn point for each monster. Bosses and elites are numbered across all waves of their spawn template.
void addSingles(TimelineConversion& conversion, const TemplateWave& wave, ECreatureType type, int count,
                int& bossCount) {
  for (int i = 0; i < count && conversion.pointCount < kMaxSpawnPoints; ++i) {
    SpawnMonsterProperties point = makePoint(conversion, wave, ESpawnMode::RandomPoint);
    point.PointData = makeSingleMonsterPoint(conversion.world, wave.params.dist);
    point.CreatureType = type;
    const bool isFirst = bossCount == 0;
    if (type == ECreatureType::Elite || type == ECreatureType::Boss) point.BossIdx = ++bossCount;
    const ESpawnTemplate spawnTemplate = wave.row.API;
    if (spawnTemplate >= ESpawnTemplate::DailyBoss1)
      point.DailyBossId = 1 + static_cast<int>(spawnTemplate) - static_cast<int>(ESpawnTemplate::DailyBoss1);
    if (isFirst && spawnTemplate == ESpawnTemplate::Elite)
      addNotice(conversion, wave.startSecond, EBattleNotice::Elite);
    addPoint(conversion, point, wave.monsterIds, 1);
    if (isFirst && (spawnTemplate == ESpawnTemplate::Boss || spawnTemplate >= ESpawnTemplate::DailyBoss1)) {
      addNotice(conversion, wave.startSecond, EBattleNotice::Boss);
      addPoint(conversion, makeFencePoint(++conversion.lastId, wave.startSecond, point.Id), {kFenceMonsterId}, 0);
    }
  }
}

void addGroup(TimelineConversion& conversion, const TemplateWave& wave, float spacing, bool moveLeft) {
  SpawnMonsterProperties point = makePoint(conversion, wave, ESpawnMode::RandomPointGroup);
  point.PointData = {spawnAreaAt(conversion.world, wave.params.dist), wave.row.Count, 0, spacing};
  point.PointData.Area.OverDist = 0;
  point.MoveLeft = moveLeft;
  addPoint(conversion, point, wave.monsterIds, wave.row.Count);
}

void addSurround(TimelineConversion& conversion, const TemplateWave& wave) {
  const SpawnArea area = spawnAreaAt(conversion.world, wave.row.Radius);
  float spacing = wave.row.DistInterval > 0 ? wave.row.DistInterval : 1;
  if (area.Shape == ESpawnShape::Ellipse) spacing = spacing / wave.row.Radius * kToDegrees;
  SpawnMonsterProperties point = makePoint(conversion, wave, ESpawnMode::Formation);
  point.FormationData.Shape = area.Shape;
  point.FormationData.SplitInterval = spacing;
  point.FormationData.Width = area.Width;
  point.FormationData.Height = area.Height;
  point.FormationData.DelayDestroy = wave.row.ContTime;
  point.BanSummonTarget = true;
  addPoint(conversion, point, wave.monsterIds,
           CreatureHelper::GetFormationMonsterCount(area.Shape, spacing, area.Width, area.Height));
}

int extraCount(TimelineConversion& conversion, BuffType type) {
  return std::max(toInt(heroBuffFactor(conversion, type)), 0);
}

int countBosses(TimelineConversion& conversion, ESpawnTemplate spawnTemplate) {
  if (spawnTemplate == ESpawnTemplate::Boss) return 1 + extraCount(conversion, BuffType::MissionBuff_BossCount);
  return spawnTemplate == ESpawnTemplate::Boss2 || spawnTemplate == ESpawnTemplate::Boss3 ||
                 spawnTemplate >= ESpawnTemplate::DailyBoss1
             ? 1
             : 0;
}

void addWave(TimelineConversion& conversion, const TemplateWave& wave, int& bossCount) {
  if (const int bosses = countBosses(conversion, wave.row.API); bosses > 0)
    return addSingles(conversion, wave, ECreatureType::Boss, bosses, bossCount);
  switch (wave.row.API) {
  case ESpawnTemplate::Normal: return addSingles(conversion, wave, ECreatureType::Small, wave.row.Count, bossCount);
  case ESpawnTemplate::Box: return addSingles(conversion, wave, ECreatureType::Box, wave.row.Count, bossCount);
  case ESpawnTemplate::Elite:
  case ESpawnTemplate::EliteBoss:
    return addSingles(conversion, wave, ECreatureType::Elite,
                      wave.row.Count + extraCount(conversion, BuffType::MissionBuff_EliteCount), bossCount);
  case ESpawnTemplate::Rush:
    return addGroup(conversion, wave, 0.6f, conversion.world.singleton<RandomSeeds>()->raw() & 1);
  case ESpawnTemplate::Group: return addGroup(conversion, wave, 0.5f, false);
  case ESpawnTemplate::Surround: return addSurround(conversion, wave);
  case ESpawnTemplate::NoticeLargeEnemy: return addNotice(conversion, wave.startSecond, EBattleNotice::LargeEnemies);
  case ESpawnTemplate::NoticeTimeOver: return addNotice(conversion, wave.startSecond, EBattleNotice::TimeOver);
  default: return;
  }
}

// Returns whether all bosses of a past wave had appeared before the fight was saved. If not, the wave is repeated: a
// fight can be saved after a boss was announced, but before it appears.
bool haveBossesAppeared(TimelineConversion& conversion, ESpawnTemplate spawnTemplate, float second) {
  const int bosses =
      conversion.appearedBosses > 0 && second < conversion.battleStart ? countBosses(conversion, spawnTemplate) : 0;
  if (bosses == 0) return false;
  const int appeared = std::min(bosses, conversion.appearedBosses);
  conversion.appearedBosses -= appeared;
  return appeared == bosses;
}

void addTemplate(TimelineConversion& conversion, int id, float startSecond, float baseHp) {
  const SpawnTemplateConfig* row = CacheHelper::GetSpawnTemplateTab(conversion.world, id);
  if (!row) return;
  const std::vector<int>& monsterIds =
      CacheHelper::GetMonsterPool(conversion.world, conversion.data.PoolId, row->PoolName);
  if (monsterIds.empty()) return;
  int waveCount = row->Wave;
  if (waveCount == -1)
    waveCount = toInt(std::ceil(conversion.world.singleton<DynamicGoldData>()->TotalGold / row->Interval));
  const SpawnParamConfig& params = CacheHelper::GetSpawnParam(conversion.world, row->API);
  int bossCount = 0;
  for (int i = 0; i < waveCount && conversion.pointCount < kMaxSpawnPoints; ++i) {
    const float second = row->Delay + startSecond + row->Interval * static_cast<float>(i);
    if (!haveBossesAppeared(conversion, row->API, second))
      addWave(conversion, {*row, params, monsterIds, second, baseHp}, bossCount);
  }
}

bool hasBoss(TimelineConversion& conversion, int id) {
  const SpawnTemplateConfig* row = CacheHelper::GetSpawnTemplateTab(conversion.world, id);
  return row && countBosses(conversion, row->API) > 0;
}

// Returns whether the battle adds a spawn template. A resumed fight leaves out most templates that started before it
// was saved. It keeps only bosses, groups of the last 25 s, and older crates.
bool isRestored(TimelineConversion& conversion, int id, float startSecond) {
  if (!conversion.data.IsResume || conversion.battleStart <= startSecond) return true;
  const SpawnTemplateConfig* row = CacheHelper::GetSpawnTemplateTab(conversion.world, id);
  if (!row) return false;
  if (countBosses(conversion, row->API) > 0) return true;
  if (conversion.battleStart - 25 > startSecond) return row->API == ESpawnTemplate::Box;
  return row->API == ESpawnTemplate::Normal || row->API == ESpawnTemplate::Rush ||
         row->API == ESpawnTemplate::Surround || row->API == ESpawnTemplate::Group;
}

// Picks random spawn templates until the row's budget (Score) is spent, and adds them.
void addRandomTemplates(TimelineConversion& conversion, const TimelineTable& row) {
  std::vector<const SpawnTemplateConfig*> candidates;
  for (const SpawnTemplateConfig& entry : *conversion.world.singleton<List<SpawnTemplateConfig>>())
    if (entry.Score >= 1 && std::ranges::count(entry.AllowMissionId, conversion.data.MissionId))
      candidates.push_back(&entry);
  std::ranges::stable_sort(candidates, std::greater{}, &SpawnTemplateConfig::Score);
  std::vector<int> pickedIds;
  for (int budget = row.Score; budget >= 1;) {
    std::erase_if(candidates, [&](const SpawnTemplateConfig* entry) { return entry->Score > budget; });
    if (candidates.empty()) break;
    const auto pick =
        candidates.begin() + conversion.world.singleton<RandomSeeds>()->index(static_cast<uint32_t>(candidates.size()));
    pickedIds.push_back((*pick)->id);
    budget -= (*pick)->Score;
    candidates.erase(pick);
  }
  for (const int id : pickedIds) addTemplate(conversion, id, row.Sec, row.Hp);
}

// ---- A resumed fight

void addSavedMonsters(TimelineConversion& conversion) {
  const List<TimelineTable>& rows = *conversion.world.singleton<List<TimelineTable>>();
  float waveHp = 1;
  for (const TimelineTable& row : rows)
    if (row.Sec <= conversion.battleStart) waveHp = row.Hp;
  for (const StartMonsters& group : *conversion.world.singleton<List<StartMonsters>>()) {
    ESpawnTemplate spawnTemplate = ESpawnTemplate::Normal;
    if (group.Type == ECreatureType::Elite) spawnTemplate = ESpawnTemplate::Elite;
    if (group.Type == ECreatureType::Boss) spawnTemplate = ESpawnTemplate::Boss;
    if (group.Type == ECreatureType::Box) spawnTemplate = ESpawnTemplate::Box;
    const SpawnParamConfig& params = CacheHelper::GetSpawnParam(conversion.world, spawnTemplate);
    for (int i = 0; i < group.Count && conversion.pointCount < kMaxSpawnPoints; ++i) {
      SpawnMonsterProperties point =
          makeSpawnPoint(conversion.world, ++conversion.lastId, ESpawnMode::RandomPoint, ESpawnTemplate::Normal,
                         conversion.battleStart + 1, group.HpFac, waveHp, params);
      point.PointData = makeSingleMonsterPoint(conversion.world, params.dist);
      point.CreatureType = group.Type;
      addPoint(conversion, point, {group.Id}, 1);
    }
  }
}

void convertTimeline(World& world) {
  TimelineConversion conversion{world, *world.singleton<GlobalData>(), world.singleton<GlobalTime>()->MissionTime};
  const List<TimelineTable>& rows = *world.singleton<List<TimelineTable>>();
  if (conversion.data.IsResume) conversion.appearedBosses = conversion.data.KillBoss;
  for (const StartMonsters& group : *world.singleton<List<StartMonsters>>())
    if (group.Type == ECreatureType::Boss) conversion.appearedBosses += group.Count;
  float nextWaveStart = 0;
  for (std::size_t i = 0; i < rows.size(); ++i) {
    const TimelineTable& row = rows[i];
    addNormalWave(conversion, row, i + 1 < rows.size() ? rows[i + 1].Sec - row.Sec : kLastWaveSeconds, nextWaveStart);

    const float second = row.Sec + 1;
    if (conversion.data.TemplateId >= 1)
      for (const int id : CacheHelper::GetMissionTemplate(world, conversion.data.TemplateId, row.Id))
        if (id >= 1 && isRestored(conversion, id, second)) addTemplate(conversion, id, second, row.Hp);
    const bool isPast = conversion.data.IsResume && conversion.battleStart > second;
    for (const int id : row.DefaultTemplate)
      if (!isPast || hasBoss(conversion, id)) addTemplate(conversion, id, second, row.Hp);
    if (!isPast) addRandomTemplates(conversion, row);
  }
  addSavedMonsters(conversion);

  DynamicExpData& exp = *world.singleton<DynamicExpData>();
  DynamicGoldData& gold = *world.singleton<DynamicGoldData>();
  exp.AvgExp = conversion.monstersWithExp > 0 ? static_cast<float>(exp.TotalExp / conversion.monstersWithExp) : 0;
  gold.AvgGold = conversion.monstersWithGold > 0 ? static_cast<float>(gold.TotalGold / conversion.monstersWithGold) : 0;
  log(Log::Info, formatText("[动态经验] 平均掉落:{0} 总数:{1}", exp.AvgExp, exp.TotalExp));
  log(Log::Info, formatText("[动态金币] 平均掉落:{0} 总数:{1}", gold.AvgGold, gold.TotalGold));
  if (conversion.data.IsResume) {
    FactoryDropItemSystem::DropStartExp(world, vec3(0));
    FactoryDropItemSystem::DropStartGold(world, vec3(0));
  }
}

} // namespace

void SpawnTimelineInitSystem::run(World& world) {
  SpawnTimelineInitTag* waiting = world.singleton<SpawnTimelineInitTag>();
  if (!waiting) return;
  if (waiting->Timer < kWaitSeconds || waiting->FrameCount < kWaitFrames) {
    waiting->Timer += world.singleton<FrameTime>()->Delta;
    ++waiting->FrameCount;
    return;
  }
  convertTimeline(world);
  const Entity global = world.singletonEntity<SpawnTimelineInitTag>();
  world.initEnd.drop<SpawnTimelineInitTag>(global);
  world.initEnd.put(global, SpawnDensity{});
}

} // namespace Combat
