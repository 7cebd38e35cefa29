// The challenges that pay resources: slime hunt, gold farm and book farm.
#include "engine/base/maths.h"
#include "engine/base/text.h"
#include "game/combat/presentation/fight.h"
#include "game/meta/data/challenge_tables.h"
#include "game/meta/data/player.h"
#include "game/meta/data/saved_fight.h"
#include "game/meta/progression/challenge_system.h"
#include "game/meta/progression/fight_system.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/progression/logger.h"
#include "game/meta/progression/task_system.h"
#include "game/shell/dbg.h"
#include "game/shell/game_event.h"

#include <algorithm>

using namespace engine;
using Lobby::Logger;
using enum EChallengeType;

namespace {

constexpr int kStartingSeries = 5; // number of skill series that the player chooses at the start of a farm fight

// EnterHunting, RpcHuntingEnd and RpcHuntingSweep share their code between both farms and reject
// other types with this check.
bool isFarm(EChallengeType type) { return type == Gold || type == Book; }

} // namespace

// ---- slime hunt

int ChallengeSystem::EnterSlimeFarm(int heroItemId, int gunItemId) {
  if (GetTodayLeftCount(Slime) <= 0) return -1;
  if (heroItemId <= 0 || gunItemId <= 0) return -2;
  const HuntingSlimeDeploy& hunt = HuntingSlimeDeploy::GetDeploy();
  // The hunt has a single configuration row instead of a list of levels, so the level is fixed at
  // 1.
  const auto fight = FightSystem::InitFightData(1, hunt.missionId, Slime, heroItemId, gunItemId);
  fight->TotalDropGold = static_cast<float>(FightSystem::GetCommonDropGold(1));
  fight->MonsterProps = FightSystem::ReadMonsters(hunt.monsterHp);
  // A fight that can't begin returns here, before the attempt is used and the selection is saved.
  if (!FightSystem::Begin(fight)) return 0;

  // The attempt is paid at the start, so leaving a hunt early doesn't save it. RefundAttempt is
  // the way to give it back.
  UseAttempt(Slime);
  SaveSelection(Slime, heroItemId, gunItemId);
  Logger::LogSlime("enter", 0, 0, 0, heroItemId, gunItemId, {});
  return 1;
}

// The hunt ends when the time is up or the hero dies. The rewards are the same in both cases.
RpcResult ChallengeSystem::RpcSlimeEnd(const FightStruct& fight, const FightTempData& statistics, bool won) {
  // The kills decide both the record and the payment; won is only passed on to Close.
  const int kills = statistics.Kills;
  ChallengeStruct& data = GetData(Slime);
  // The record also sets what RpcSlimeSweep pays. It is stored before ReportBest, which reads it
  // from the challenge data.
  if (kills > data.best) {
    data.best = kills;
    ReportBest(Slime);
  }
  std::vector<ItemStruct> rewards{ItemsSystem::newStruct(EValueType::Slime, kills)};
  // Picked gold is paid in addition to the slimes: 37 kills give 37 slimes plus the gold.
  std::ranges::copy(FightSystem::PickedGold(fight), std::back_inserter(rewards));
  RpcResult result{1, ItemsSystem::addItems(EReason::ChallengeSlime, rewards)};

  TaskSystem::OnTaskEvent(ETaskCondition::SlimeKillCount, 1, static_cast<float>(kills));
  Logger::LogSlime("end", kills, toInt(statistics.SpendTime), Combat::Fight::GetFps(), fight.HeroItemId,
                   fight.GunItemId, FightUtils::LearnedSkills(fight));
  FightSystem::Close(fight, statistics, won);
  return result;
}

// A sweep pays only the slimes of the record, without gold, and leaves the record as it is. With a
// best of 37 it grants 37 slimes.
RpcResult ChallengeSystem::RpcSlimeSweep() {
  if (GetTodayLeftCount(Slime) <= 0) return {-1, {}};
  UseAttempt(Slime);
  return {1, ItemsSystem::addItems(EReason::ChallengeSlime,
                                   {ItemsSystem::newStruct(EValueType::Slime, GetData(Slime).best)})};
}

RpcResult ChallengeSystem::RpcBuySlimeShop(int rowId) {
  // Both checks come before the payment, so a rejected purchase costs nothing.
  const HuntingSlimeShopDeploy* row = HuntingSlimeShopDeploy::GetDeploy(rowId);
  if (!row) return {-1, {}};
  if (!ItemsSystem::hasEnoughItem(EValueType::Slime, row->needSlime)) return {-2, {}};
  ItemsSystem::costItem(EReason::ChallengeSlime, EValueType::Slime, row->needSlime);
  RpcResult result{
      1, ItemsSystem::addItems(EReason::ChallengeSlime, {ItemsSystem::newStruct(row->reward, row->GetCount())})};
  // The event is sent after the slimes are taken and the reward is added, so listeners see the new
  // amounts.
  GameEventCenter::Send(GameEvent::OnBuySlimeShop);
  return result;
}

// ---- farms

int ChallengeSystem::EnterHunting(EChallengeType type, int heroItemId, int gunItemId) {
  // The order of the checks decides which error is returned if several apply. The attempt is only
  // checked here; RpcHuntingEnd uses it after a victory.
  if (GetTodayLeftCount(type) <= 0) return -1;
  if (heroItemId <= 0) return -2;
  if (gunItemId <= 0) return -3;
  if (!isFarm(type)) {
    Dbg::LogError(formatText("enter hunting mission error, type:{0}", enumName(type)));
    return -4;
  }
  const int level = GetLevel(type);
  const ChallengeListDeploy* row = GetLevelRow(type, level);
  if (!row) return -6;
  const auto fight = FightSystem::InitFightData(level, row->missionId, type, heroItemId, gunItemId);
  fight->TotalDropGold = static_cast<float>(FightSystem::GetCommonDropGold(0.5f));
  // Of the fights started in this file, only the farms set this value.
  fight->FirstFullCt = kStartingSeries;
  fight->MonsterProps = FightSystem::ReadMonsters(row->monsterHp);
  // The row of the level supplies the monsters: two small ones for the normal pool, then the boss,
  // the special one and the elite.
  fight->NormalPool = {row->small, row->small2};
  fight->Boss1 = row->boss;
  fight->Special1 = row->special;
  fight->Elite = row->elite;
  // Selection and log follow only if the fight has begun, so a result of 0 leaves the player's
  // data unchanged by the steps below.
  if (!FightSystem::Begin(fight)) return 0;

  SaveSelection(type, heroItemId, gunItemId);
  (type == Book ? Logger::LogFarmBook : Logger::LogFarmGold)("enter", level, 0, false, 0, heroItemId, gunItemId, {});
  return 1;
}

RpcResult ChallengeSystem::RpcHuntingEnd(const FightStruct& fight, const FightTempData& statistics, bool won) {
  // The type comes from the fight itself, so the result is booked on the farm where the fight was
  // started.
  const EChallengeType type = fight.Type;
  if (!isFarm(type)) return {-1, {}};
  // Read before SetDiff raises the level, because the gold drops and the log need the level that
  // was fought.
  const int level = GetLevel(type);
  std::vector<ItemStruct> rewards;
  // A defeat costs no attempt and leaves the level unchanged; the player keeps only the picked
  // gold.
  if (won) {
    UseAttempt(type);
    ChallengeStruct& data = GetData(type);
    // The book farm pays the reward that SetDiff picked in advance, and must copy it before the
    // next SetDiff replaces it. The gold farm has no such reward, so its drops come from the level
    // row now.
    if (type == Book) rewards = data.cacheRwd;
    else if (const ChallengeListDeploy* row = GetLevelRow(type, level)) rewards = row->GetDrops();
    // After a victory on the last level, the clamp keeps the player on that level.
    SetDiff(ClampLevel(level + 1, type), type, data);
  }
  std::ranges::copy(FightSystem::PickedGold(fight), std::back_inserter(rewards));
  RpcResult result{1, ItemsSystem::addItems(EReason::ChallengeHunting, rewards)};

  (type == Book ? Logger::LogFarmBook : Logger::LogFarmGold)("end", level, toInt(statistics.SpendTime), won,
                                                             Combat::Fight::GetFps(), fight.HeroItemId, fight.GunItemId,
                                                             FightUtils::LearnedSkills(fight));
  FightSystem::Close(fight, statistics, won);
  return result;
}

// Grants the rewards of the highest passed level again, without a fight.
RpcResult ChallengeSystem::RpcHuntingSweep(EChallengeType type) {
  if (!isFarm(type)) return {-1, {}};
  // The stored level is the next one to fight. At level 5 the sweep pays level 4; at level 1
  // nothing has been passed and the result is -2.
  const int passedLevel = GetLevel(type) - 1;
  const ChallengeListDeploy* row = passedLevel >= 1 ? GetLevelRow(type, passedLevel) : nullptr;
  if (!row) return {-2, {}};
  // The attempt is checked last and used only when the sweep is certain to pay.
  if (GetTodayLeftCount(type) <= 0) return {-3, {}};
  UseAttempt(type);
  // The drops are taken from the row again, because cacheRwd belongs to the next level and not to
  // the passed one. SetDiff applies the same transBook step to book rewards.
  std::vector<ItemStruct> rewards = row->GetDrops();
  ItemsSystem::transBook(rewards);
  return {1, ItemsSystem::addItems(EReason::ChallengeHunting, rewards)};
}
