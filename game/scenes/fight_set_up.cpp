/*
 * Prepares a fight record for battle in two steps. SanitizeFight repairs a record in place and
 * reports whether it is playable; SetUpFight then copies it into the shared DataTransfer::Params.
 * The second step looks up table rows without checking for null, so it relies on ids that the
 * first step has filtered. Progress from the statistics is copied only for a resumed fight.
 */
#include "game/scenes/fight_set_up.h"

#include "game/meta/data/powerup_tables.h"
#include "game/meta/data/saved_fight.h"
#include "game/meta/progression/level_system.h"
#include "game/shell/battle_tables.h"
#include "game/shell/data_transfer.h"

#include <algorithm>

namespace {

constexpr int kMaxHearts = 60;                        // limited, because each heart is an image on the screen
constexpr int kMaxEnemies = 1000, kMaxEntries = 1000; // enemies of one kind, entries of a list
constexpr int kMaxValue = 1'000'000'000;
constexpr int kMaxSeries = 5; // how many series of skills the player may choose, one after another

template<class Row> bool exists(int id) { return Row::GetTable().GetSection(id) != nullptr; }

template<class T> void limitSize(std::vector<T>& list) {
  if (list.size() > kMaxEntries) list.resize(kMaxEntries);
}

// Unknown ids go first, so that they don't use up places in the limited list.
template<class Row> void removeUnknown(std::vector<int>& ids) {
  std::erase_if(ids, [](int id) { return !exists<Row>(id); });
  limitSize(ids);
}

void clampValue(int& value, int maximum = kMaxValue) { value = std::clamp(value, 0, maximum); }

HeroData makeHeroData(const FightStruct& fight, const FightChrData& hero) {
  HeroData data{.HeroId = hero.ChrId, .GunId = hero.GunId, .Props = hero.Props, .Weak = hero.Weak};
  // The battle receives what remains of the allowance: 3 with 1 already used gives 2.
  data.Sacrifice = fight.SacrificeCt - fight.Runtime.Sacrifice;
  // Only the selected hero can have skills that the player triggers with a button.
  const bool isSelected = hero.ChrId == fight.PlayerProps.UseChrId;
  for (const int skill : hero.Skills)
    if (isSelected || SkillDeploy::GetDeploy(skill)->TriggerMethod != ESkillTrigger::PressKey)
      data.Skills.push_back(skill);
  // Skills from chips skip the button check above, so heroes who aren't selected get them too. A
  // SkillId of 0 means that the chip grants none.
  for (const int chip : hero.Chips)
    if (const int skill = ChipListDeploy::GetDeploy(chip)->SkillId; skill > 0) data.Skills.push_back(skill);
  return data;
}

// Returns the factor for the length of the battle: the largest one among the mission's modifiers and the selected
// hero's chips. 0 leaves the length unchanged. Slime hunts ignore such modifiers.
float timeFactor(const FightStruct& fight) {
  // Starting at 0 means that negative factors have no effect. Factors don't add up: 0.5 and 1.5
  // give 1.5.
  float factor = 0;
  if (fight.Type == EChallengeType::Slime) return factor;
  for (const int modifier : fight.MissionWords)
    if (const auto* row = MissionWordDeploy::GetDeploy(modifier); row->Key == EWordKey::SetTimeFactor)
      factor = std::max(factor, row->Param1);
  // Needs a selected hero in the list; SanitizeFight returns false without one.
  for (const int chip : FightUtils::ActiveHero(fight)->Chips)
    if (const auto* row = ChipListDeploy::GetDeploy(chip); row->Key == EWordKey::SetTimeFactor)
      factor = std::max(factor, row->KeyParam);
  return factor;
}

} // namespace

bool SanitizeFight(FightStruct& fight, FightTempData& statistics) {
  removeUnknown<MissionWordDeploy>(fight.MissionWords);
  removeUnknown<MonsterDeploy>(fight.NormalPool);
  // A hero is dropped entirely if either id is unknown. This must happen before the final check,
  // which fails if the selected hero was among those removed.
  std::erase_if(fight.ChrList, [](const FightChrData& hero) {
    return !exists<CharacterDeploy>(hero.ChrId) || !exists<GunDeploy>(hero.GunId);
  });
  for (FightChrData& hero : fight.ChrList) {
    removeUnknown<SkillDeploy>(hero.Skills);
    removeUnknown<ChipListDeploy>(hero.Chips);
    hero.Props.MaxHp = std::clamp(hero.Props.MaxHp, 0.0f, static_cast<float>(kMaxHearts));
  }

  FightRuntime& runtime = fight.Runtime;
  // Most of these are amounts already used or earned. A negative RevCt, for example, would allow
  // more revives than ReviveTotal, because the two are compared directly.
  for (int* count : {&runtime.PickGold, &runtime.DeadCt, &runtime.RevCt, &runtime.FreeReroll, &runtime.AdReroll,
                     &runtime.Kills, &runtime.Sacrifice})
    clampValue(*count);
  clampValue(runtime.DailyBox, 3);
  for (RuntimeChr& hero : runtime.RuntimeChr) {
    // The list is filtered before Fresh is limited to its size. With 5 saved skills, 2 of them
    // unknown, a Fresh of 4 becomes 3.
    removeUnknown<SkillSelectDeploy>(hero.List);
    clampValue(hero.Fresh, static_cast<int>(hero.List.size()));
    clampValue(hero.Exp);
    for (int* hearts : {&hero.CurHp, &hero.MaxHp, &hero.ExtraHp}) clampValue(*hearts, kMaxHearts);
  }
  clampValue(fight.FirstFullCt, kMaxSeries);
  // Drops choices whose type isn't a named value of the enum, and those with a count or level
  // below 1.
  std::erase_if(runtime.Choices,
                [](const EarnedSkillChoice& choice) { return engine::enumName(choice.id).empty() || choice.v < 1; });
  limitSize(runtime.Choices);
  // For a series, v is the number of windows to go through, so it is kept small. For a level
  // choice it is the hero's level, which may well be higher than this limit.
  for (EarnedSkillChoice& choice : runtime.Choices)
    if (choice.id == ESkillChoice::Series) clampValue(choice.v, kMaxSeries);
  std::erase_if(runtime.SkillDebrisList,
                [](const SkillDebrisData& shards) { return !exists<SkillSelectDeploy>(shards.skillId); });

  std::erase_if(statistics.enemies, [](const EnemyInfo& enemy) { return !exists<MonsterDeploy>(enemy.Id); });
  limitSize(statistics.enemies);
  for (EnemyInfo& enemy : statistics.enemies) clampValue(enemy.Count, kMaxEnemies);
  for (int* count : {&statistics.totalDropExp, &statistics.totalDropGold, &statistics.lyingExp, &statistics.lyingGold,
                     &statistics.killBoss})
    clampValue(*count);

  // Runs last, on the filtered hero list. A missing mission, scene or selected hero can't be
  // repaired by dropping an entry, so the whole fight is refused.
  return exists<MissionDeploy>(fight.MissionId) && exists<SceneDeploy>(fight.SceneId) && FightUtils::ActiveHero(fight);
}

void SetUpFight(const FightStruct& fight, const FightTempData& statistics) {
  MissionParam& battleParams = DataTransfer::Params;
  // Params outlives a battle and the lists below are appended to, so without this the heroes and
  // skills of the previous battle would remain.
  battleParams.Clear();
  battleParams.IsResume = fight.FromResume;
  battleParams.MissionId = fight.MissionId;
  battleParams.SceneId = fight.SceneId;
  for (const FightChrData& hero : fight.ChrList) battleParams.Heroes.push_back(makeHeroData(fight, hero));
  // Skills from the mission's modifiers go into a list of their own instead of a hero's Skills.
  for (const int modifier : fight.MissionWords)
    if (const int skill = MissionWordDeploy::GetDeploy(modifier)->SkillId; skill > 0)
      battleParams.LocalPlayerSkills.push_back(skill);
  battleParams.CityLevel = LevelSystem::currLevel();
  battleParams.Type = fight.Type;
  battleParams.TimeFactor = timeFactor(fight);
  battleParams.PlayerProps = fight.PlayerProps;
  battleParams.MonsterProps = fight.MonsterProps;
  battleParams.TotalDropGold = fight.TotalDropGold;
  battleParams.NormalPool = fight.NormalPool;
  battleParams.Boss1 = fight.Boss1;
  battleParams.Boss2 = fight.Boss2;
  battleParams.Boss3 = fight.Boss3;
  battleParams.Special1 = fight.Special1;
  battleParams.Elite = fight.Elite;
  // Set before the early return, so that a new battle starts with no drops lying on the ground; a
  // resumed one overwrites both values below.
  battleParams.StartDropExp = battleParams.StartDropGold = 0;

  // A new battle ends here and ignores the statistics. The rest continues the clock, experience,
  // gold and kills from where the saved battle stopped.
  if (!fight.FromResume) return;
  battleParams.StartSec = statistics.SpendTime;
  battleParams.StartExp = statistics.totalDropExp;
  battleParams.StartGold = statistics.totalDropGold;
  battleParams.StartDropExp = statistics.lyingExp;
  battleParams.StartDropGold = statistics.lyingGold;
  battleParams.StartKillBoss = statistics.killBoss;
  battleParams.StartEnemies = statistics.enemies;
}
