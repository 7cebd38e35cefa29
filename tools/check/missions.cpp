// Checks missions: their waves, monster pools, bosses and drops.
#include "engine/base/text.h"
#include "game/meta/data/challenge_tables.h"
#include "game/meta/data/items_tables.h"
#include "game/shell/battle_tables.h"
#include "tools/check/problems.h"
#include "tools/check/rules.h"

#include <algorithm>
#include <limits>
#include <map>
#include <set>

using namespace engine;

namespace check {

namespace {

using enum ESpawnTemplate;

// Needs at least one wave, because it takes the last one right away; checkMissions makes sure of
// that. `name` replaces the row type's table name in the messages, since the waves come from a
// file that the mission names.
void checkTimeline(const std::string& name, const std::vector<const SpawnTimelineDeploy*>& waves) {
  const auto addWaveProblem = [&](const SpawnTimelineDeploy* wave, const char* column, const char* why) {
    addProblem(*wave, column, why, name);
  };
  const SpawnTimelineDeploy *previous = nullptr, *last = waves.back();
  for (const SpawnTimelineDeploy* wave : waves) {
    // The first wave has no predecessor and is compared with 0. With the seconds 0, 30, 30 the
    // third wave is reported, because equal times are a fault too.
    if (previous ? wave->Sec <= previous->Sec : wave->Sec != 0)
      addWaveProblem(wave, "Sec", "it has to be 0 for the first wave and grow from wave to wave");
    if (previous && wave->GoldFac < previous->GoldFac)
      addWaveProblem(wave, "GoldFac", "it must not fall from wave to wave");
    // The last wave is exempt, since no wave follows it that could start too early.
    if (wave->Count <= 0 && wave != last)
      addWaveProblem(wave, "Count", "it has to be above 0, or the next wave starts immediately");
    previous = wave;
  }
  if (last->GoldFac != 1) addWaveProblem(last, "GoldFac", "it has to be 1 for the last wave");
}

// Returns all spawn templates that the mission can use: those in its plan, and those that the game may choose at
// random.
std::set<const SpawnTemplateDeploy*> templatesOf(const MissionDeploy& mission,
                                                 const std::vector<const SpawnTimelineDeploy*>& waves) {
  std::set<int> ids;
  int score = 0;
  for (const SpawnTimelineDeploy* wave : waves) {
    ids.insert(wave->DefaultTemplate.begin(), wave->DefaultTemplate.end());
    // The highest score of all waves is the limit for the random templates below. With scores 100
    // and 200, a template with Score 250 is left out.
    score = std::max(score, wave->Score);
  }
  if (const MissionTemplateDeploy* plan = MissionTemplateDeploy::GetDeploy(mission.TemplateId)) {
    // Each template id is paired with the first wave that needs it. The two wave_all columns count
    // from wave 1, and wave10 and wave10_2 both belong to wave 10. A mission with 5 waves takes
    // wave_all to wave5 and ignores wave6 and later.
    const std::pair<int, int> templatesByWave[] = {{1, plan->wave_all}, {1, plan->wave_all2}, {2, plan->wave2},
                                                   {3, plan->wave3},    {4, plan->wave4},     {5, plan->wave5},
                                                   {6, plan->wave6},    {7, plan->wave7},     {8, plan->wave8},
                                                   {9, plan->wave9},    {10, plan->wave10},   {10, plan->wave10_2}};
    for (const auto& [wave, id] : templatesByWave)
      if (wave <= static_cast<int>(waves.size())) ids.insert(id);
  }
  std::set<const SpawnTemplateDeploy*> templates;
  // Walking the table rather than the ids drops ids without a row, and a row that is both planned
  // and random is added once. A Score of 0 keeps a row out of the random choice, so it then has to
  // be named by its id.
  for (const SpawnTemplateDeploy& row : SpawnTemplateDeploy::GetTable())
    if (ids.contains(row.id) ||
        (row.Score > 0 && row.Score <= score && std::ranges::count(row.AllowMissionId, mission.id) > 0))
      templates.insert(&row);
  return templates;
}

// Compares the mission's pool with the templates that it can use, then checks that the mission has
// a boss and that its monsters drop experience and gold. `isMainMission` adds the rule about the
// boss on the card.
void checkMission(const MissionDeploy& mission, bool isMainMission) {
  const std::vector<const SpawnTimelineDeploy*> waves = mission.GetSpawnTimeLine();
  const SpawnMonsterPoolDeploy* pool = SpawnMonsterPoolDeploy::GetDeploy(mission.PoolId);
  if (waves.empty() || !pool) return; // already reported by other checks
  const bool isHunt = HuntingSlimeDeploy::GetDeploy().missionId == mission.id;
  const bool isDaily = DailyChallengeDeploy::GetDeploy().missionId == mission.id;

  // Normal is included from the start, so that the drops of ordinary monsters count below even if
  // no template is of that kind.
  std::set<ESpawnTemplate> kinds{Normal};
  for (const SpawnTemplateDeploy* row : templatesOf(mission, waves)) {
    kinds.insert(row->API);
    require(!pool->GetByType(row->PoolName).empty(), mission, "PoolId",
            formatText("the pool has no monsters for template {0} ({1})", row->id, enumName(row->PoolName)));
  }
  require(!pool->normal.empty(), mission, "PoolId", "the pool has no ordinary monsters");
  const auto hasTemplate = [&](ESpawnTemplate kind) { return kinds.contains(kind); };
  // The daily challenge needs all three of its own boss kinds. Other missions need one of Boss,
  // Boss2 and Boss3, except the hunt, which may do without.
  if (isDaily)
    require(hasTemplate(DailyBoss1) && hasTemplate(DailyBoss2) && hasTemplate(DailyBoss3), mission, "TemplateId",
            "it needs three bosses");
  else
    require(isHunt || hasTemplate(Boss) || hasTemplate(Boss2) || hasTemplate(Boss3), mission, "TemplateId",
            "it has no boss, and never ends");

  const MissionTemplateDeploy* plan = MissionTemplateDeploy::GetDeploy(mission.TemplateId);
  // A missing plan is a fault for a main mission, so `plan` is tested before its columns are read.
  require(!isMainMission || (plan && (plan->wave10 > 0 || plan->wave10_2 > 0)), mission, "TemplateId",
          "wave10 or wave10_2 has to be set: the mission's card shows that boss");
  // Takes the two columns as member pointers, so that one test serves experience and gold. Chance
  // and worth must both be above 0 in the same row: a kind with chance 0.5 and worth 0 doesn't
  // make up for another with chance 0 and worth 2. Kinds without a row count as dropping nothing.
  const auto drops = [&](float SpawnTimelineParam::*chance, float SpawnTimelineParam::*worth) {
    return std::ranges::any_of(kinds, [&](ESpawnTemplate kind) {
      const SpawnTimelineParam* row = SpawnTimelineParam::GetDeploy(kind);
      return row && row->*chance > 0 && row->*worth > 0;
    });
  };
  require(drops(&SpawnTimelineParam::exp, &SpawnTimelineParam::expFactor), mission, "TemplateId",
          "no monster drops experience");
  require(drops(&SpawnTimelineParam::gold, &SpawnTimelineParam::goldFactor), mission, "TemplateId",
          "no monster drops gold");
}

// Returns how many monsters a mission brings itself, by mission id. Farms and the daily challenge use these instead of
// the ordinary monsters of the pool.
std::map<int, std::size_t> ownMonsterCounts() {
  // Missions that are not in this map are measured by their pools in checkMonsterIndexes. A farm
  // without a row in the challenge table adds nothing.
  std::map<int, std::size_t> counts{{DailyChallengeDeploy::GetDeploy().missionId, 4}};
  for (const EChallengeType farm : {EChallengeType::Gold, EChallengeType::Book})
    if (const ChallengeDeploy* row = ChallengeDeploy::GetDeploy(farm))
      for (const ChallengeListDeploy& level : row->GetMissionList()) counts[level.missionId] = 2;
  return counts;
}

// A wave's own list of pools takes the place of the mission's pool. The smallest pool counts,
// because an index has to fit whichever is used: with pools of 5 and 3 monsters the highest valid
// index is 2. Pools that don't exist are skipped, and if none exists the result is the largest
// number, which sets no upper limit.
std::size_t smallestPoolOf(const MissionDeploy& mission, const SpawnTimelineDeploy& wave) {
  std::size_t smallest = std::numeric_limits<std::size_t>::max();
  for (const int id : wave.RandomNormalPool.empty() ? std::vector{mission.PoolId} : wave.RandomNormalPool)
    if (const auto* pool = SpawnMonsterPoolDeploy::GetDeploy(id)) smallest = std::min(smallest, pool->normal.size());
  return smallest;
}

void checkMonsterIndexes() {
  const std::map<int, std::size_t> ownCounts = ownMonsterCounts();
  std::set<const SpawnTimelineDeploy*> reported; // several missions can have the same waves
  for (const MissionDeploy& mission : MissionDeploy::GetTable())
    for (const SpawnTimelineDeploy* wave : mission.GetSpawnTimeLine()) {
      const auto ownCount = ownCounts.find(mission.id);
      const std::size_t count = ownCount == ownCounts.end() ? smallestPoolOf(mission, *wave) : ownCount->second;
      // Indexes start at 0. The sign is tested before the cast, because a negative index would
      // turn into a huge number, which could pass when `count` is the largest number.
      const auto isValid = [&](int index) { return index >= 0 && static_cast<std::size_t>(index) < count; };
      // The wave is remembered only after it failed. One that fits the first mission is thus still
      // tested for the next mission, whose pool may be smaller, and a faulty wave is reported
      // once.
      if (!std::ranges::all_of(wave->MonsterIdIndex, isValid) && reported.insert(wave).second)
        addProblem(*wave, "MonsterIdIndex", formatText("mission {0} has only {1} ordinary monsters", mission.id, count),
                   "MonsterSpawn/" + mission.SpawnTimeline);
    }
}

// Counts groups instead of words, so words in groups 1, 1 and 2 give 2. checkDaily compares this
// with the number of words that the daily challenge asks for.
int countModifierGroups(bool good) {
  std::set<int> groups;
  for (const MissionWordDeploy& modifier : MissionWordDeploy::GetTable())
    if (modifier.AllowDaily && modifier.IsGood == good) groups.insert(modifier.Group);
  return static_cast<int>(groups.size());
}

void checkDaily() {
  // Takes a copy, because it reorders the ids. They have to be sorted first, since `unique`
  // removes only neighbours: 5, 3, 5 becomes 3, 5, 5, the leftover part starts at position 2, and
  // the result is 2.
  const auto countDistinct = [](std::vector<int> ids) {
    std::ranges::sort(ids);
    const auto duplicates = std::ranges::unique(ids);
    return static_cast<std::size_t>(duplicates.begin() - ids.begin());
  };
  const std::size_t normal1Count = countDistinct(DailyChallengeMonsterDeploy::GetNormal1()),
                    normal2Count = countDistinct(DailyChallengeMonsterDeploy::GetNormal2());
  constexpr std::string_view table = DailyChallengeMonsterDeploy::TableName;
  require(normal1Count >= 2, table, "normal1 needs two different monsters");
  require(normal2Count >= 2, table, "normal2 needs two different monsters");
  require(countDistinct(DailyChallengeMonsterDeploy::GetBossList()) >= 3, table, "boss needs three different monsters");
  const DailyChallengeDeploy& daily = DailyChallengeDeploy::GetDeploy();
  require(countModifierGroups(true) >= daily.goodCount, daily, "goodCount",
          "MissionWord has fewer groups of good words");
  require(countModifierGroups(false) >= daily.badCount, daily, "badCount", "MissionWord has fewer groups of bad words");
}

} // namespace

void checkMissions() {
  std::set<std::string> timelines;
  for (const MissionDeploy& mission : MissionDeploy::GetTable()) {
    const auto waves = mission.GetSpawnTimeLine();
    // The test for empty comes first, as checkTimeline can't handle an empty list. Missions that
    // share a timeline have it checked once.
    if (!waves.empty() && timelines.insert(mission.SpawnTimeline).second)
      checkTimeline("MonsterSpawn/" + mission.SpawnTimeline, waves);
    // The item lookup returns a pointer that is used as a flag: a mission counts as a main mission
    // if an item of the category Mission belongs to it.
    checkMission(mission, ItemsDeploy::GetDeployByTableId(EItemCategory::Mission, mission.id));
  }
  for (const SpawnTemplateDeploy& row : SpawnTemplateDeploy::GetTable()) {
    require(row.API != NoticeTimeOver, row, "API", "NoticeTimeOver would pause the battle forever");
    require(row.API != NoticeLargeEnemy || row.Wave == 1, row, "Wave", "it has to be 1 for NoticeLargeEnemy");
    // A Wave of 0 fails, and so does -1 with an Interval of 0.
    require(row.Wave >= 1 || (row.Wave == -1 && row.Interval > 0), row, "Wave",
            "it has to be at least 1, or -1 with an Interval");
  }
  for (const MissionWordDeploy& modifier : MissionWordDeploy::GetTable())
    require(modifier.SkillId > 0 || modifier.Key != EWordKey::None, modifier, "SkillId",
            "a word needs a SkillId or a Key");
  checkDaily();
  checkMonsterIndexes();
}

} // namespace check
