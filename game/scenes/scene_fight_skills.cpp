// SceneFight: experience, levels and skill choices.
#include "engine/base/maths.h"
#include "engine/base/text.h"
#include "game/meta/data/challenge_tables.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/progression/random_helper.h"
#include "game/meta/progression/skill_select_helper.h"
#include "game/scenes/scene_fight.h"
#include "game/shell/battle_event_center.h"
#include "game/shell/dbg.h"
#include "game/shell/pause_helper.h"

#include <algorithm>
#include <limits>

using namespace engine;

namespace {

// Number of cards in a choice: skills after a new level, skills before the battle, and series of skills.
constexpr int kLevelUpCardCount = 3, kStartCardCount = 2, kSeriesCardCount = 3;
constexpr int kMaxStartSeriesRarity = 3;   // highest rarity of the series that an ad unlocks before the battle
constexpr float kDelayBetweenPicks = 0.5f; // seconds

// Returns the level in the slime hunt, which depends on kills. The table's rows are sorted from the highest level down.
BattleLevel slimeLevel(int kills) {
  const std::vector<const HuntingSlimeExpDeploy*> rows = HuntingSlimeExpDeploy::GetDeployList();
  const auto reached = std::ranges::find_if(rows, [&](const auto* row) { return row->needCount <= kills; });
  if (reached == rows.end()) return {1, 0, 1};
  const auto* row = *reached;
  const auto* next = reached == rows.begin() ? row : *(reached - 1);
  const int width = next->needCount - row->needCount; // kills between the two levels
  return {row->id, next->needCount,
          width == 0 ? 1 : static_cast<float>(kills - row->needCount) / static_cast<float>(width)};
}

// Returns the experience at which each level ends, up to the first level that ends beyond `exp`. Cached, because it is
// needed whenever the hero collects experience.
const std::vector<int>& levelThresholds(int exp) {
  static std::vector<int> levelEnds{DataTransfer::GetLevelExp(1)};
  while (levelEnds.back() <= exp) {
    const int need = DataTransfer::GetLevelExp(static_cast<int>(levelEnds.size()) + 1); // total experience
    if (need <= levelEnds.back()) break; // the required experience stops growing after the last level
    levelEnds.push_back(need);
  }
  return levelEnds;
}

// Waits for the delay, and then until the pause window is closed.
Task<> waitToOpenChoice(float delay) {
  co_await wait(delay);
  while (PauseHelper::inPause("BattlePause")) co_await frames(1);
}

} // namespace

// ---- levels

int SceneFight::GetLevel(int totalExp) {
  const std::vector<int>& levelEnds = levelThresholds(totalExp);
  return static_cast<int>(std::ranges::upper_bound(levelEnds, totalExp) - levelEnds.begin()) + 1;
}

BattleLevel SceneFight::GetLevelAndProgress(int totalExp) const {
  if (ChallengeType() == EChallengeType::Slime) return slimeLevel(totalExp);
  const int level = GetLevel(totalExp);
  const int from = DataTransfer::GetLevelExp(level - 1), to = DataTransfer::GetLevelExp(level);
  return {level, 0, to > from ? static_cast<float>(totalExp - from) / static_cast<float>(to - from) : 0};
}

void SceneFight::AddExp(int exp) {
  int& total = GetRuntimeChr(CurrChrId()).Exp;
  const int before = GetLevelAndProgress(total).level;
  total += std::min(exp, std::numeric_limits<int>::max() - total);
  const int now = GetLevelAndProgress(total).level;
  for (int level = before; level < now; ++level) {
    BattleEventCenter::UpgradeLevel();
    if (!DebugBanLevelUp) AddChoice({ESkillChoice::Level, level});
  }
  if (m_display) m_display->Refresh();
}

void SceneFight::GmAddLevel() {
  const int level = GetLevelAndProgress(GetRuntimeChr(CurrChrId()).Exp).level;
  AddExp(DataTransfer::GetLevelExp(level) + 1);
}

// ---- skills that can be learned

const std::vector<const SkillSelectDeploy*>& SceneFight::allowSkills() {
  if (_allowSkills) return *_allowSkills;
  std::vector<int> ownedClasses;
  for (const auto& item : ItemsSystem::GetItemsByCategory(EItemCategory::SkillClass))
    if (const ItemsDeploy* row = ItemsDeploy::GetDeploy(item->itemId)) ownedClasses.push_back(row->tableId);
  _allowSkills = SkillSelectDeploy::Where(
      [&](const SkillSelectDeploy& row) { return row.Class <= 0 || std::ranges::count(ownedClasses, row.Class) > 0; });
  return *_allowSkills;
}

SkillOffer SceneFight::MakeSkillOffer(int chrId) {
  return {allowSkills(),
          m_runtime(),
          chrId,
          GetSumWordParam(EWordKey::DisableRange) > 0,
          GetSumWordParam(EWordKey::DisableSummon) > 0,
          MissionWordDeploy::GetUselessSkills(missionWords())};
}

// Adds a skill to the hero's record, and to the hero in the running battle.
void SceneFight::LearnNormalSkill(int skillId, int chrId) {
  if (CheckSkillLearned(skillId, chrId))
    return Dbg::LogError(formatText("Learn skill error, already learned:{0}", skillId));
  const bool isSelected = chrId == CurrChrId();
  if (isSelected) DelayHpSave();
  RuntimeChr& hero = GetRuntimeChr(chrId);
  hero.List.push_back(skillId);
  hero.Fresh += isSelected;
  if (!isSelected || !m_hpRestorePending) BattleEventCenter::AddSkill(skillId, chrId);
}

bool SceneFight::CheckSkillLearned(int skillId, int chrId) const {
  const auto hasLearned = [&](const RuntimeChr& hero) {
    return hero.ChrId == chrId && std::ranges::count(hero.List, skillId) > 0;
  };
  if (std::ranges::none_of(m_runtime().RuntimeChr, hasLearned)) return false;
  const SkillSelectDeploy* row = SkillSelectDeploy::GetDeploy(skillId);
  return !row || !row->IsFull;
}

// Returns false if the hero has learned a skill of another branch of the same class.
bool SceneFight::CheckSkillCanLearn(int skillId, int chrId) const {
  const SkillSelectDeploy* row = SkillSelectDeploy::GetDeploy(skillId);
  if (!row || row->Branch <= 0) return row != nullptr;
  const auto excludes = [&](int id) {
    const SkillSelectDeploy* other = SkillSelectDeploy::GetDeploy(id);
    return other && other->Class == row->Class && other->Branch > 0 && other->Branch != row->Branch;
  };
  return std::ranges::none_of(m_runtime().RuntimeChr, [&](const RuntimeChr& hero) {
    return hero.ChrId == chrId && std::ranges::any_of(hero.List, excludes);
  });
}

// ---- a new level

Task<> SceneFight::DoLevelUp(float delay, int level, int chrId) {
  const ScopedPause pause("DoLevelUp");
  co_await waitToOpenChoice(delay);
  const int picks = toInt(GetSumWordParam(EWordKey::ExtraSkillSelect)) + 1;
  for (int pick = 0; pick < picks; ++pick) {
    if (pick > 0) co_await waitToOpenChoice(kDelayBetweenPicks);
    const int chosen = co_await DoSelectSkill(level, chrId);
    const SkillSelectDeploy* skill = chosen > 0 ? SkillSelectDeploy::GetDeploy(chosen) : nullptr;
    if (!skill) break;
    if (skill->IsDebris) AddSkillShard(skill->id, chrId);
    else LearnNormalSkill(skill->id, chrId);
    BattleEventCenter::SkillSelected(skill->Rarity);
  }
  SaveFight();
}

// Adds a shard of a skill. Learns the skill if it was the last missing shard.
void SceneFight::AddSkillShard(int skillId, int chrId) {
  const int completedSkill = SkillSelectHelper::OnLearnDebrisSkill(m_data->Runtime, skillId);
  if (m_display) m_display->Refresh();
  if (completedSkill > 0) LearnNormalSkill(completedSkill, chrId);
}

// Returns the chosen skill; 0 if there is nothing left to learn or the battle is over.
Task<int> SceneFight::DoSelectSkill(int level, int chrId) {
  for (;;) {
    const std::vector<int> skills =
        SkillSelectHelper::RandomSkill(RandomHelper::Generator, MakeSkillOffer(chrId), kLevelUpCardCount, level, false);
    if (m_bMissionEnd || skills.empty()) co_return 0;
    const int answer = co_await FightScreens::SkillSelect(self(), skills, chrId, FreeRerollsLeft(), AdRerollsLeft());
    if (!CountReroll(answer)) co_return answer;
  }
}

bool SceneFight::CountReroll(int answer) {
  if (answer == kFreeReselect) ++m_data->Runtime.FreeReroll;
  if (answer == kAdReselect) ++m_data->Runtime.AdReroll;
  return answer == kFreeReselect || answer == kAdReselect;
}

// ---- before the battle

Task<> SceneFight::DoStartSelect(float delay, int level, int chrId) {
  const ScopedPause pause("DoStartSelect");
  co_await waitToOpenChoice(delay);
  co_await DoFirstSelectSkill(level, chrId);
  m_data->Runtime.FirstSelected = true;
  SaveFight();
}

Task<> SceneFight::DoFirstSelectSkill(int level, int chrId) {
  UISkillSelectFirstData answer;
  do {
    Random& random = RandomHelper::Generator;
    const auto skills = SkillSelectHelper::RandomSkill(random, MakeSkillOffer(chrId), kStartCardCount, level, true);
    const auto series = SkillSelectHelper::RandomSkillFullMode(random, MakeSkillOffer(chrId), 1, kMaxStartSeriesRarity);
    if (m_bMissionEnd || (skills.empty() && series.empty())) co_return;
    answer = co_await FightScreens::SkillSelectFirst(
        self(), chrId, skills, series.empty() ? std::vector<int>() : series.front(), m_firstReselect);
  } while (answer.Ret == kAdReselect && m_firstReselect-- > 0);

  if (answer.Ret == 1) {
    LearnNormalSkill(answer.SelectId, chrId);
    BattleEventCenter::SkillSelected(SkillSelectDeploy::GetDeploy(answer.SelectId)->Rarity);
  } else if (answer.Ret == 2) {
    for (const int skill : answer.SelectList) LearnNormalSkill(skill, chrId);
    BattleEventCenter::SkillSelected(3);
  }
}

// ---- series of skills: before short battles, and from the boxes of the daily challenge

// Lets the player choose `totalCt` series of skills, one after another.
Task<> SceneFight::DoStartSelectFull(float delay, int totalCt, int chrId) {
  const ScopedPause pause("DoStartSelectFull");
  co_await waitToOpenChoice(delay);
  for (int i = 0; i < totalCt; ++i) co_await DoSelectFullSkill(chrId);
  BattleEventCenter::SkillSelected(4);
  m_data->Runtime.FirstSelected = true;
  SaveFight();
}

// Lets the player choose one of several series of skills. Skips the choice if nothing is left to learn, which can
// happen to players with few skill classes.
Task<> SceneFight::DoSelectFullSkill(int chrId) {
  FullModeResult answer;
  do {
    const auto series =
        SkillSelectHelper::RandomSkillFullMode(RandomHelper::Generator, MakeSkillOffer(chrId), kSeriesCardCount, 0);
    if (m_bMissionEnd || series.empty()) co_return;
    answer = co_await FightScreens::SkillSelectFullMode(self(), series, chrId, FreeRerollsLeft(), AdRerollsLeft());
  } while (CountReroll(answer.Ret));
  for (const int skill : answer.SkillList) LearnNormalSkill(skill, chrId);
}
