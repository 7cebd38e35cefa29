// The expedition: a victory leads to the next level and weakens the hero, a defeat leads one level back and restores
// him.
#include "engine/base/maths.h"
#include "game/combat/presentation/fight.h"
#include "game/meta/data/challenge_tables.h"
#include "game/meta/data/player.h"
#include "game/meta/data/saved_fight.h"
#include "game/meta/progression/challenge_system.h"
#include "game/meta/progression/fight_system.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/progression/logger.h"
#include "game/meta/progression/task_system.h"

#include <algorithm>

using namespace engine;
using Lobby::Logger;
using enum EChallengeType;

namespace {

// The division is integer, so with a weakAdd of 10 the other heroes recover 2 points per fight.
constexpr int kRecoveryDivisor = 5; // after a fight, the other heroes lose 1/5 of the weakness that a victory adds

// Weakness is stored in percent points. A hero without an entry gets one with 0. The returned
// reference points into data.weak, so it is valid only until another entry is added.
int& weaknessOf(int heroItemId, ChallengeStruct& data) {
  const auto found = std::ranges::find(data.weak, heroItemId, &ValueKV::id);
  return found == data.weak.end() ? data.weak.emplace_back(heroItemId, 0).v : found->v;
}

} // namespace

// Converts the stored percent points to a fraction: 20 becomes 0.2. Unlike weaknessOf, it adds no
// entry for a hero who has none.
float ChallengeSystem::GetHeroWeakness(int heroItemId) {
  const std::vector<ValueKV>& weak = GetData(Expedition).weak;
  const auto found = std::ranges::find(weak, heroItemId, &ValueKV::id);
  return found == weak.end() ? 0 : static_cast<float>(found->v) / 100;
}

int ChallengeSystem::EnterExpedition(int gunItemId) {
  // This only checks for an attempt. RpcExpeditionEnd uses it up, and only after a defeat.
  if (GetTodayLeftCount(Expedition) <= 0) return -1;
  if (gunItemId <= 0) return -2;
  const int hero = GetHeroId(Expedition), level = GetLevel(Expedition);
  const ChallengeListDeploy* row = GetLevelRow(Expedition, level);
  if (!row) return -6;
  const float weakness = GetHeroWeakness(hero);
  const auto fight = FightSystem::InitFightData(level, row->missionId, Expedition, hero, gunItemId);
  // The fight carries its own copy of the weakness, which RpcExpeditionEnd later reads back from
  // the active hero for the log.
  fight->ChrList.front().Weak = weakness;
  fight->TotalDropGold = static_cast<float>(FightSystem::GetCommonDropGold(1.5f));
  fight->MonsterProps = FightSystem::ReadMonsters(row->monsterHp);
  // If the fight can't begin, nothing is logged and the old selection stays.
  if (!FightSystem::Begin(fight)) return 0;

  Logger::LogExpedition("enter", level, 0, false, 0, hero, gunItemId, toInt(weakness * 100), {});
  TaskSystem::OnTaskEvent(ETaskCondition::PlayExpedition, 1);
  SaveSelection(Expedition, hero, gunItemId);
  return 1;
}

RpcResult ChallengeSystem::RpcExpeditionEnd(const FightStruct& fight, const FightTempData& statistics, bool won) {
  if (GetData(Expedition).heroId <= 0) return {-11, {}};
  // Both values are read before the result is applied, because SetDiff below changes the level.
  const int level = GetLevel(Expedition), hero = GetHeroId(Expedition);
  const FightChrData* activeHero = FightUtils::ActiveHero(fight);
  Logger::LogExpedition("end", level, toInt(statistics.SpendTime), won, Combat::Fight::GetFps(), fight.HeroItemId,
                        fight.GunItemId, activeHero ? toInt(activeHero->Weak * 100) : 0,
                        FightUtils::LearnedSkills(fight));
  if (!won) UseAttempt(Expedition);
  ChallengeStruct& data = GetData(Expedition);
  // The reward must be copied before SetDiff, which replaces cacheRwd with the reward of the next
  // level.
  std::vector<ItemStruct> rewards = won ? data.cacheRwd : std::vector<ItemStruct>();
  // Clamping repeats the last level after a victory there, and level 1 after a defeat there.
  SetDiff(ClampLevel(won ? level + 1 : level - 1, Expedition), Expedition, data);
  if (won && data.best < data.diff) {
    // ReportBest reads the stored record, so best has to be updated first.
    data.best = data.diff;
    ReportBest(Expedition);
  }

  // With a weakAdd of 10, a victory takes the hero from 20 to 30 and a defeat takes him to 0. In
  // both cases another hero at 1 drops to 0, not to -1.
  const int weaknessGain = GetRow(Expedition).weakAdd;
  for (ValueKV& other : data.weak)
    if (other.id != hero) other.v = std::max(0, other.v - weaknessGain / kRecoveryDivisor);
  int& weakness = weaknessOf(hero, data);
  weakness = won ? weakness + weaknessGain : 0;

  // Gold picked up in the fight is paid after a defeat too.
  std::ranges::copy(FightSystem::PickedGold(fight), std::back_inserter(rewards));
  RpcResult result{1, ItemsSystem::addItems(EReason::ChallengeExpedition, rewards)};
  FightSystem::Close(fight, statistics, won);
  return result;
}
