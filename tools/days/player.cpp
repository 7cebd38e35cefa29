#include "tools/days/player.h"

#include "game/meta/data/hero_tables.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/data/module.h"
#include "game/meta/data/player.h"
#include "game/meta/data/saved_fight.h"
#include "game/meta/data/setting.h"
#include "game/meta/progression/achievement_system.h"
#include "game/meta/progression/challenge_system.h"
#include "game/meta/progression/daily_task_system.h"
#include "game/meta/progression/endless_system.h"
#include "game/meta/progression/fight_system.h"
#include "game/meta/progression/gun_system.h"
#include "game/meta/progression/hero_system.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/progression/level_system.h"
#include "game/meta/progression/login_system.h"
#include "game/meta/progression/newbee_task_system.h"
#include "game/meta/progression/patrol_system.h"
#include "game/meta/progression/player_system.h"
#include "game/meta/progression/power_system.h"
#include "game/meta/progression/random_helper.h"
#include "game/meta/progression/sign_system.h"
#include "game/meta/progression/stage_system.h"
#include "game/meta/progression/sweep_system.h"
#include "game/meta/progression/talent_system.h"
#include "game/meta/progression/ui_attr_helper.h"
#include "game/meta/shop/shop_system.h"
#include "game/shell/time_utils.h"

#include <algorithm>

namespace {

constexpr EDifficult kDifficulties[] = {EDifficult::Normal, EDifficult::Hard, EDifficult::Evil};
// Shares of the gold that are spent on the hero, talents and the gun.
constexpr float kGoldShares[] = {0.42f, 0.38f, 0.2f};
constexpr int kTalentsDrawn = 3;
// Hit points of the strongest farm monsters that a player can beat, divided by the player's `damage()`. Measured.
constexpr float kFarmHpPerDamage = 300;
// Hit points of the monsters against which a player wins half of the challenges, divided by `damage()`. Measured.
constexpr float kChallengeHpPerDamage = 150;
constexpr int kSlimesPerHunt = 700;            // kills in one hunt; measured
constexpr int kFarmCoins = 380;                // gold that special monsters drop in a gold farm; measured
constexpr int kGunPieces = 1, kHeroPieces = 2; // ids of rows in the slime shop
// Unix time at which each simulation starts.
constexpr int64_t kFirstMorning = 1760000000;
constexpr int64_t kHalfDay = 12 * 3600;

int64_t simulatedTime = kFirstMorning;

bool isUnlocked(EModule module) { return ItemsSystem::hasEnoughItem(module, 1); }
int selectedHero() { return StageSystem::GetCurrHero(EDifficult::Normal); }
int selectedGun() { return StageSystem::GetCurrGun(EDifficult::Normal); }

bool isDifficultyUnlocked(EDifficult difficult) {
  return difficult == EDifficult::Normal ||
         isUnlocked(difficult == EDifficult::Hard ? EModule::HardMode : EModule::EvilMode);
}

// Returns the first mission that is not passed yet; 0 if there is none.
int nextMission(EDifficult difficult) {
  for (const ItemsDeploy* stage : StageSystem::GetStageList(difficult))
    if (!StageSystem::CheckPassed(stage->id, difficult)) return stage->id;
  return 0;
}

int tableIdOf(int itemId) {
  const ItemsDeploy* item = ItemsDeploy::GetDeploy(itemId);
  return item ? item->tableId : 0;
}

// Returns the statistics of an average battle.
FightTempData typicalStatistics(bool won) {
  const int kills = won ? 350 : 250;
  return {.SpendTime = won ? 270.0f : 200.0f,
          .TotalTime = 270,
          .GunKills = {{tableIdOf(selectedGun()), kills}},
          .ChrKills = {{tableIdOf(selectedHero()), kills}},
          .Kills = kills,
          .KillBoss = won ? 1 : 0,
          .KillElite = 2,
          .FireCt = 60,
          .IceCt = 40};
}

template<class List, class Take> void takeAll(const List& tasks, const Take& take) {
  for (const auto& task : tasks)
    if (task->fin == 1) take(task->id);
}

} // namespace

SimulatedPlayer::SimulatedPlayer(const WinRates& rates, uint32_t seed)
    : rates_(rates), random_(engine::Random::seeded(seed)) {
  LoginSystem::Dispose();
  Player::Clear();
  Lobby::Fight::Clear();
  Setting::Clear();
  simulatedTime = kFirstMorning;
  TimeUtils::DeviceClock = [] { return simulatedTime; };
  TimeUtils::HAS_SERVER_SYNC = true;
  RandomHelper::Generator = engine::Random::seeded(seed);
  Player::m_data = PlayerSystem::Create();
  PlayerSystem::LoginFixData();
  FightSystem::Begin = [this](std::shared_ptr<FightStruct> begun) {
    fight_ = std::move(begun);
    return true;
  };
  firstDayDamage_ = damage();
}

float SimulatedPlayer::damage() const {
  return UIAttrHelper::GetBulletDamage(selectedHero(), selectedGun()) / firstDayDamage_;
}

DayReport SimulatedPlayer::playDay() {
  const auto goldSoFar = [&] {
    return ItemsSystem::GetItemCount(EValueType::Gold) + goldSpent_[Hero] + goldSpent_[Talents] + goldSpent_[Gun];
  };
  const auto diamondsSoFar = [&] { return ItemsSystem::GetItemCount(EValueType::Diamond) + diamondsSpent_; };
  const int64_t goldBefore = goldSoFar(), diamondsBefore = diamondsSoFar();
  ++day_;
  PlayerSystem::LoginFixData();
  playSession(2);
  simulatedTime += kHalfDay;
  playSession(1);
  simulatedTime += kHalfDay;

  DayReport report{.heroLevel = HeroSystem::GetLevel(selectedHero()),
                   .heroStar = HeroSystem::GetStar(selectedHero()),
                   .gunLevel = GunSystem::GetLevel(selectedGun()),
                   .talents = TalentSystem::GetTotalLevel(),
                   .roleLevel = LevelSystem::currLevel(),
                   .damage = damage(),
                   .gold = static_cast<int>(goldSoFar() - goldBefore),
                   .diamonds = static_cast<int>(diamondsSoFar() - diamondsBefore)};
  for (const EDifficult difficult : kDifficulties)
    report.passedMissions += static_cast<int>(StageSystem::GetAllPassedList(difficult).size());
  return report;
}

void SimulatedPlayer::playSession(int battles) {
  PowerSystem::RefreshPower();
  collectRewards();
  spend();
  for (battlesLeft_ += battles; battlesLeft_ > 0; spend()) battlesLeft_ -= playNextMode();
  sweep();
  if (isUnlocked(EModule::GoldChallenge)) playFarm(EChallengeType::Gold);
  if (isUnlocked(EModule::BookChallenge)) playFarm(EChallengeType::Book);
  collectRewards();
  openBoxes();
  spend();
}

void SimulatedPlayer::collectRewards() {
  PatrolSystem::TryPatrolRefresh();
  if (PatrolSystem::CheckCanGetReward()) PatrolSystem::RpcGetReward();
  if (isUnlocked(EModule::Sign)) SignSystem::RpcGetSignReward();
  if (isUnlocked(EModule::DailyTask)) {
    takeAll(DailyTaskSystem::GetTaskList(), DailyTaskSystem::RpcGetDailyTaskReward);
    DailyTaskSystem::RpcGetWeeklyReward();
  }
  if (isUnlocked(EModule::Achievement)) AchievementSystem::RpcGetAchievementReward();
  if (isUnlocked(EModule::NewbeeTask) && NewbeeTaskSystem::CheckValid()) {
    takeAll(NewbeeTaskSystem::GetTaskList(0), NewbeeTaskSystem::RpcGetTaskReward);
    NewbeeTaskSystem::RpcGetFinalReward();
  }
  for (const EDifficult difficult : kDifficulties)
    for (const int mission : StageSystem::GetAllPassedList(difficult))
      if (StageSystem::CheckCanGetFirstReward(mission, difficult)) StageSystem::RpcGetFirstReward(mission, difficult);
}

// ---- battles

// Plays the next mode. After each new mission, the player tries all other modes once. Returns the time that the mode
// took, in units of an average battle.
int SimulatedPlayer::playNextMode() {
  static constexpr struct {
    EModule module;
    bool (SimulatedPlayer::*play)(); // returns false if the mode is not available today
    int time;
  } kModes[] = {{EModule::DailyChallenge, &SimulatedPlayer::playDailyChallenge, 1},
                {EModule::Expedition, &SimulatedPlayer::playExpedition, 1},
                {EModule::SlimeChallenge, &SimulatedPlayer::huntSlimes, 1},
                {EModule::Endless, &SimulatedPlayer::playEndless, 2}};
  for (; nextMode_ < std::size(kModes); ++nextMode_)
    if (const auto& mode = kModes[nextMode_]; isUnlocked(mode.module) && (this->*mode.play)()) {
      ++nextMode_;
      return mode.time;
    }
  if (playMission()) nextMode_ = 0;
  return 1;
}

// Returns true if the player should play the other modes before the next mission, false to try this mission again.
bool SimulatedPlayer::playMission() {
  const auto difficult = std::ranges::find_if(kDifficulties, [](EDifficult difficulty) {
    return isDifficultyUnlocked(difficulty) && nextMission(difficulty) > 0;
  });
  if (difficult == std::end(kDifficulties)) return true;
  const int mission = nextMission(*difficult);
  StageSystem::RpcChangeDifficult(*difficult);
  if (FightSystem::EnterMission(mission) != 1) return true;
  const bool won = rollChance(rates_.chance(fight_->MissionId, *difficult, damage()));
  firstTries_.try_emplace({*difficult, fight_->MissionId}, day_, HeroSystem::GetStar(selectedHero()), damage(), won);
  fight_->Runtime.PickGold = static_cast<int>(fight_->TotalDropGold * (won ? 1 : 0.4f));
  FightSystem::Settle(*fight_, typicalStatistics(won), won);
  // The player repeats a lost mission immediately. Only on the hardest difficulty, he first plays other modes to become
  // stronger.
  return won || *difficult == EDifficult::Evil;
}

bool SimulatedPlayer::winsChallenge(float weakness) {
  return rollChance(WinRates::chance(fight_->MonsterProps.BaseHp / kChallengeHpPerDamage, damage() * (1 - weakness)));
}

bool SimulatedPlayer::playDailyChallenge() {
  if (ChallengeSystem::EnterDailyChallenge(selectedHero(), selectedGun()) != 1) return false;
  const bool won = winsChallenge();
  fight_->Runtime.PickGold = static_cast<int>(fight_->TotalDropGold);
  fight_->Runtime.DailyBox = 1; // assumes that even a lost battle opened the first box
  FightSystem::Settle(*fight_, typicalStatistics(won), won);
  for (const int box : {1, 2, 3}) ChallengeSystem::RpcGetDailyBox(box);
  return true;
}

bool SimulatedPlayer::playExpedition() {
  ChallengeSystem::RpcChangeHero(EChallengeType::Expedition, selectedHero());
  if (ChallengeSystem::EnterExpedition(selectedGun()) != 1) return false;
  const bool won = winsChallenge(ChallengeSystem::GetHeroWeakness(selectedHero()));
  fight_->Runtime.PickGold = static_cast<int>(fight_->TotalDropGold);
  FightSystem::Settle(*fight_, typicalStatistics(won), won);
  return true;
}

// Plays all hunts of the day, then buys pieces of guns and heroes.
bool SimulatedPlayer::huntSlimes() {
  int hunts = 0;
  for (; ChallengeSystem::EnterSlimeFarm(selectedHero(), selectedGun()) == 1; ++hunts) {
    FightTempData statistics = typicalStatistics(true);
    statistics.Kills = kSlimesPerHunt;
    fight_->Runtime.PickGold = static_cast<int>(fight_->TotalDropGold);
    FightSystem::Settle(*fight_, statistics, true);
  }
  while (ChallengeSystem::RpcBuySlimeShop(kGunPieces).Ret == 1 &&
         ChallengeSystem::RpcBuySlimeShop(kHeroPieces).Ret == 1) {}
  return hunts > 0;
}

// Wins the first stage and loses the second.
bool SimulatedPlayer::playEndless() {
  if (EndlessSystem::EnterEndless(selectedHero(), selectedGun()) != 1) return false;
  for (const bool won : {true, false}) {
    fight_->Runtime.PickGold = static_cast<int>(fight_->TotalDropGold);
    FightSystem::Settle(*fight_, typicalStatistics(won), won);
    if (won) EndlessSystem::ContinueEndless(selectedHero(), 0);
  }
  return true;
}

// Sweeps the last passed mission as often as possible, on the hardest difficulty first.
void SimulatedPlayer::sweep() {
  if (!isUnlocked(EModule::Sweep)) return;
  for (const EDifficult difficult : {EDifficult::Evil, EDifficult::Hard, EDifficult::Normal}) {
    const std::vector<int> passed = StageSystem::GetAllPassedList(difficult);
    while (!passed.empty() && SweepSystem::RpcSweep(passed.back(), difficult).Ret == 1) {}
  }
}

// Plays new levels as long as the player is strong enough, then sweeps the last one.
void SimulatedPlayer::playFarm(EChallengeType type) {
  while (ChallengeSystem::GetTodayLeftCount(type) > 0) {
    if (ChallengeSystem::EnterHunting(type, selectedHero(), selectedGun()) == 1 &&
        fight_->MonsterProps.BaseHp <= damage() * kFarmHpPerDamage) {
      fight_->Runtime.PickGold =
          static_cast<int>(fight_->TotalDropGold) + (type == EChallengeType::Gold ? kFarmCoins : 0);
      FightSystem::Settle(*fight_, typicalStatistics(true), true);
    } else if (ChallengeSystem::RpcHuntingSweep(type).Ret != 1) {
      return;
    }
  }
}

// ---- spending

// Opens all boxes for which the player has keys. Diamonds are spent only on box 2, which contains hero and gun pieces.
void SimulatedPlayer::openBoxes() {
  if (!isUnlocked(EModule::Shop)) return;
  for (const int box : {1, 3, 2})
    for (;;) {
      const ShopSystem::BoxCost cost = ShopSystem::GetShopBoxCost(box);
      const bool costsDiamonds = cost.itemId == ItemId(EValueType::Diamond);
      if (costsDiamonds && box != 2) break;
      if (ShopSystem::RpcOpenBox(box, false, false).Ret != 1) break;
      if (costsDiamonds) diamondsSpent_ += cost.count;
    }
}

void SimulatedPlayer::spend() {
  while (HeroSystem::RpcStarUp(selectedHero()) == 1) {}
  for (bool bought = true; bought;) {
    std::array order{Hero, Talents, Gun};
    std::ranges::sort(order, {},
                      [&](Budget budget) { return static_cast<float>(goldSpent_[budget]) / kGoldShares[budget]; });
    bought = false;
    for (const Budget budget : order) {
      const int cost = upgradeCost(budget);
      if (cost == 0) continue;
      if (!ItemsSystem::hasEnoughItem(EValueType::Gold, cost)) return; // saves up for this upgrade
      bought = buyUpgrade(budget);
      if (!bought) continue;
      goldSpent_[budget] += cost;
      break;
    }
  }
}

int SimulatedPlayer::upgradeCost(Budget budget) const {
  if (budget == Talents)
    return isUnlocked(EModule::PowerUp) && !TalentSystem::IsAllMaxLevel(0) ? TalentSystem::GetCostGold() : 0;
  if (budget == Hero) {
    const HeroLevelUpDeploy* row = HeroLevelUpDeploy::GetDeploy(HeroSystem::GetLevel(selectedHero()));
    return row && isUnlocked(EModule::Hero) && !HeroSystem::IsFullLevel(selectedHero()) ? row->costItemCount1 : 0;
  }
  const GunLevelUpDeploy* row = GunLevelUpDeploy::GetDeploy(GunSystem::GetLevel(selectedGun()));
  return row && isUnlocked(EModule::GunLevelup) ? row->costCount1 : 0;
}

bool SimulatedPlayer::buyUpgrade(Budget budget) {
  if (budget == Hero) return HeroSystem::RpcLevelUp(selectedHero()) == 1;
  if (budget == Gun) return GunSystem::RpcLevelUp(selectedGun()) == 1;
  if (TalentSystem::RpcRandomTalents(false, kTalentsDrawn) != 1) return false;
  const std::vector<int> offeredTalents = TalentSystem::GetTalentLastRandom();
  return !offeredTalents.empty() &&
         TalentSystem::RpcLearnTalent(offeredTalents[random_.index(static_cast<uint32_t>(offeredTalents.size()))]) == 1;
}
