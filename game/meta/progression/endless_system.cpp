/*
 * Plays a series of stages as one run, carried from stage to stage by a stored fight. EnterEndless
 * starts at stage 1. When a stage is won, RpcEndlessEnd grants its reward, records the time, moves
 * the stage number on and stores a copy of the fight, from which ContinueEndless builds the next
 * battle. A loss discards the stored fight and sets the stage back to 1. SetCurrDiff draws a
 * stage's reward in advance, and the length of the run is worked out from the stage number.
 */
#include "game/meta/progression/endless_system.h"

#include "engine/base/maths.h"
#include "game/combat/presentation/fight.h"
#include "game/meta/data/challenge_tables.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/data/player.h"
#include "game/meta/data/saved_fight.h"
#include "game/meta/progression/fight_system.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/progression/logger.h"
#include "game/meta/progression/random_helper.h"
#include "game/meta/progression/sdk.h"
#include "game/meta/progression/stage_system.h"
#include "game/meta/progression/task_system.h"
#include "game/shell/battle_tables.h"
#include "game/shell/g.h"

#include <algorithm>

using namespace engine;
using Lobby::Logger;

namespace {

// Seconds at the end of a stage that count towards the length of the run only if the stage is won.
constexpr int kFinalSeconds = 30;

const MissionDeploy* missionOf(const EndlessListDeploy* stage) {
  return stage ? MissionDeploy::GetDeploy(stage->missionId) : nullptr;
}

// Both ways into a stage use this, so a fight cloned from the last stage doesn't keep that stage's
// monster values.
void prepareStage(FightStruct& fight, const MissionDeploy& mission) {
  fight.TotalDropGold = static_cast<float>(FightSystem::GetCommonDropGold(1));
  fight.MonsterProps = FightSystem::ReadMonsters(mission.Hp);
}

// Makes the hero the active one. A hero who is not in the run yet joins it with the given gun. Returns false if another
// hero of the run has this gun.
bool switchHero(FightStruct& run, int heroItemId, int gunItemId) {
  const int chrId = FightSystem::ReadProps(heroItemId).UseChrId;
  auto hero = std::ranges::find(run.ChrList, chrId, &FightChrData::ChrId);
  // A hero already in the run keeps the gun he joined with, and gunItemId is ignored.
  if (hero == run.ChrList.end()) {
    const FightChrData newHero = FightSystem::ReadCharacters(heroItemId, gunItemId);
    // Checked before the insertion, so a refusal leaves the run's heroes unchanged.
    if (std::ranges::count(run.ChrList, newHero.GunId, &FightChrData::GunId) > 0) return false;
    hero = run.ChrList.insert(hero, newHero);
  }
  // Heroes in the run store the gun's table id, while GunItemId needs the item id, so it is looked
  // up again.
  const ItemsDeploy* gun = ItemsDeploy::GetDeployByTableId(EItemCategory::Gun, hero->GunId);
  run.PlayerProps.UseChrId = chrId;
  run.HeroItemId = heroItemId;
  run.GunItemId = gun ? gun->id : 0;
  return true;
}

// Heals a hero who died in the moment of victory.
void reviveHero(RuntimeChr& hero) {
  // Extra health counts as life: a hero with 0 health and 20 extra is left as he is.
  if (hero.CurHp + hero.ExtraHp <= 0) hero.CurHp = hero.MaxHp;
}

} // namespace

EndlessStruct& EndlessSystem::GetData() { return Player::Get(&PlayerData::endless); }

int EndlessSystem::GetCurHero() {
  const int hero = GetData().hero;
  return hero > 0 ? hero : StageSystem::GetCurrHero(EDifficult::Normal);
}
int EndlessSystem::GetCurGun() {
  const int gun = GetData().gun;
  return gun > 0 ? gun : StageSystem::GetCurrGun(EDifficult::Normal);
}

// Returns the item id of the hero who holds this gun in the stored run, or 0 if there is no stored
// run, the gun is unknown or nobody holds it.
int EndlessSystem::GetGunOwner(int gunItemId) {
  const FightStruct* run = GetData().mid.get();
  const ItemsDeploy* gun = ItemsDeploy::GetDeploy(gunItemId);
  if (!run || !gun) return 0;
  const auto owner = std::ranges::find(run->ChrList, gun->tableId, &FightChrData::GunId);
  const ItemsDeploy* hero =
      owner == run->ChrList.end() ? nullptr : ItemsDeploy::GetDeployByTableId(EItemCategory::Hero, owner->ChrId);
  return hero ? hero->id : 0;
}

std::string EndlessSystem::GetRankName() {
  const EndlessDeploy& row = EndlessDeploy::GetDeploy();
  return G::android ? row.rank_android : row.rank_ios;
}
// Ranking lists expect seconds on iOS and milliseconds on Android.
void EndlessSystem::ReportBest() {
  // A best time of 0 means there is nothing to report yet. A best of 754 seconds is sent as 754 on
  // iOS and as 754000 on Android.
  if (const int64_t best = GetData().bestSec; best > 0)
    Lobby::Sdk::ReportScore(GetRankName(), best * (G::ios ? 1 : 1000));
}

// Sets the current stage of the run, and picks the reward for winning it at random.
void EndlessSystem::SetCurrDiff(int stage) {
  EndlessStruct& data = GetData();
  data.curr = stage;
  // This discards the previous stage's reward, so it must have been granted or copied before the
  // call.
  data.caches.clear();
  const EndlessListDeploy* row = EndlessListDeploy::GetDeploy(stage);
  const auto pieces = ItemsDeploy::GetListByCategory(EItemCategory::HeroDebris);
  for (int i = 0; row && !pieces.empty() && i < row->heroDebrisCount; ++i) {
    const int piece = pieces[RandomHelper::RandomInt(0, static_cast<int>(pieces.size()))]->id;
    // The same piece can be drawn again and then raises the count of its entry: A, B, A becomes
    // two of A and one of B.
    const auto entry = std::ranges::find(data.caches, piece, &ItemStruct::itemId);
    if (entry == data.caches.end()) data.caches.push_back(ItemsSystem::newStruct(piece, 1));
    else ++entry->ct;
  }
  Player::Save(false);
}

// ---- starting a stage

int EndlessSystem::EnterEndless(int heroItemId, int gunItemId) {
  if (heroItemId <= 0 || gunItemId <= 0) return -2;
  const EndlessListDeploy* stage = EndlessListDeploy::GetDeploy(1);
  if (!stage) return -1;
  const MissionDeploy* mission = missionOf(stage);
  if (!mission) return -3;
  const auto fight = FightSystem::InitFightData(1, mission->id, EChallengeType::Endless, heroItemId, gunItemId);
  prepareStage(*fight, *mission);
  // The stage and its reward are set only after the battle has begun, so a refused start leaves
  // the saved ones alone.
  if (!FightSystem::Begin(fight)) return 0;

  SetCurrDiff(1);
  Logger::LogEndless("enter", 1, 0, 0, heroItemId, gunItemId, {});
  TaskSystem::OnTaskEvent(ETaskCondition::PlayEndless, 1);
  return 1;
}

int EndlessSystem::ContinueEndless(int heroItemId, int gunItemId) {
  EndlessStruct& data = GetData();
  if (heroItemId <= 0) return -2;
  if (!data.mid) return -1;
  const EndlessListDeploy* stage = EndlessListDeploy::GetDeploy(data.curr);
  if (!stage) return -4;
  const MissionDeploy* mission = missionOf(stage);
  if (!mission) return -5;

  // Works on a copy, so the stored run is unchanged if the hero is refused or the battle doesn't
  // begin, and the player can try again.
  const std::shared_ptr<FightStruct> fight = FightUtils::SafeClone(*data.mid);
  if (!switchHero(*fight, heroItemId, gunItemId > 0 ? gunItemId : GetCurGun())) return -3;
  fight->FromResume = false;
  fight->ResumeCt = 0;
  fight->Difficult = data.curr;
  fight->MissionId = mission->id;
  FightSystem::InitStage(*fight);
  prepareStage(*fight, *mission);
  FightRuntime& runtime = fight->Runtime;
  // The clone still holds the last stage's counters. RpcEndlessEnd pays PickGold after each stage,
  // so without this reset 40 gold from one stage would be paid again with the next.
  runtime.PickGold = runtime.DeadCt = runtime.RevCt = runtime.FreeReroll = runtime.AdReroll = 0;
  runtime.IsDead = false;
  std::ranges::for_each(runtime.RuntimeChr, reviveHero);
  if (!FightSystem::Begin(fight)) return 0;

  data.hero = heroItemId;
  // Taken from the fight and not from the argument, because switchHero may have kept the gun that
  // the hero already had.
  data.gun = fight->GunItemId;
  Logger::LogEndless("continue", data.curr, 0, 0, heroItemId, fight->GunItemId, {});
  Player::Save(false);
  return 1;
}

// A setting of -1 turns the ads off. With a setting of 3, stage 2 has no ad due, while stage 3 and
// later ones do.
bool EndlessSystem::IsAdDue(int nextStage) { return G::Cfg.adEndless != -1 && nextStage >= G::Cfg.adEndless; }

// ---- ending a stage

EndlessSystem::EndlessEndResult EndlessSystem::RpcEndlessEnd(const FightStruct& fight, const FightTempData& statistics,
                                                             bool won) {
  EndlessStruct& data = GetData();
  const int seconds = toInt(statistics.SpendTime);
  Logger::LogEndless(won ? "end" : "lose", data.curr, seconds, Combat::Fight::GetFps(), fight.HeroItemId,
                     fight.GunItemId, FightUtils::LearnedSkills(fight));

  EndlessEndResult result{.Ret = 1};
  // The prepared pieces are given only for a win, but picked-up gold is paid after a loss as well.
  std::vector<ItemStruct> rewards = won ? data.caches : std::vector<ItemStruct>();
  if (fight.Runtime.PickGold > 0) rewards.push_back(ItemsSystem::newStruct(EValueType::Gold, fight.Runtime.PickGold));
  result.Rewards = ItemsSystem::addItems(EReason::ChallengeEndless, rewards);
  // Must run before SetCurrDiff, because GetEndlessSpendTime reads the number of the stage just
  // played.
  SetPassTime(GetEndlessSpendTime(won ? PerMissionSec : seconds, won), data, result);
  result.PassAll = won && data.curr >= EndlessListDeploy::MaxCount();
  SetCurrDiff(won && !result.PassAll ? data.curr + 1 : 1);
  // After a loss the null makes ContinueEndless return -1, so the player has to enter again from
  // stage 1.
  data.mid = won ? FightUtils::SafeClone(fight) : nullptr;
  FightSystem::Close(fight, statistics, won);
  return result;
}

// Returns the seconds of the whole run, including earlier stages.
int EndlessSystem::GetEndlessSpendTime(int seconds, bool won) {
  const int earlierStages = std::max(GetData().curr - 1, 0) * PerMissionSec;
  // A won stage counts in full, however fast it was. If a stage had 300 seconds, losing stage 3
  // after 290 would give 600 + 270 = 870, and winning it 900.
  return earlierStages + std::min(seconds, won ? PerMissionSec : PerMissionSec - kFinalSeconds);
}

void EndlessSystem::SetPassTime(int seconds, EndlessStruct& data, EndlessEndResult& result) {
  // An equal time is no new record. The new best is stored before ReportBest, which reads it back
  // from the saved data.
  if (seconds > data.bestSec) {
    data.bestSec = seconds;
    result.BestRecord = true;
    ReportBest();
  }
  // Sent after each stage, record or not, and in minutes: 870 seconds are passed as 14.5.
  TaskSystem::OnTaskEvent(ETaskCondition::EndlessMinute, 1, static_cast<float>(seconds) / 60);
  result.PassTime = seconds;
}
