// Simulates a player who plays half an hour a day and buys nothing. He plays in the morning and in the evening,
// collects all rewards, tries every new mission and mode, and spends everything on one hero, one gun and talents.
#pragma once

#include "engine/base/random.h"
#include "game/meta/data/fight.h"
#include "tools/days/rates.h"

#include <array>
#include <map>
#include <memory>
#include <utility>

// Progress at the end of a day.
struct DayReport {
  int passedMissions = 0; // missions passed, all three difficulties together
  int heroLevel = 0, heroStar = 0, gunLevel = 0, talents = 0, roleLevel = 0;
  float damage = 0; // damage of the gun, relative to the first day
  int gold = 0;     // earned on this day
  int diamonds = 0; // earned on this day
};

// The player's first attempt at a mission.
struct FirstTry {
  int day = 0, heroStar = 0;
  float damage = 0;
  bool won = false;
};

class SimulatedPlayer {
public:
  // Starts as a new player.
  SimulatedPlayer(const WinRates& rates, uint32_t seed);
  DayReport playDay(); // simulates one day
  // Returns the first attempt at each mission, by difficulty and mission.
  const std::map<std::pair<EDifficult, int>, FirstTry>& firstTries() const { return firstTries_; }

private:
  // Simulates one of the day's two sessions, with time for this many average battles.
  void playSession(int battles);
  void collectRewards();
  int playNextMode();
  bool playMission();
  bool playDailyChallenge();
  bool playExpedition();
  bool huntSlimes();
  bool playEndless();
  // Decides a battle of a challenge at random. `weakness` is the share by which the hero's damage is reduced.
  bool winsChallenge(float weakness = 0);
  void sweep();
  void playFarm(EChallengeType type);
  void openBoxes();

  // ---- spending: gold is divided between hero, talents and gun by fixed shares
  enum Budget { Hero, Talents, Gun, BudgetCount };
  void spend();
  bool buyUpgrade(Budget budget);
  int upgradeCost(Budget budget) const; // gold for the next upgrade; 0 if it is not available

  float damage() const;
  bool rollChance(float chance) { return random_.index(10000) < chance * 10000; }

  const WinRates& rates_;
  engine::Random random_;
  std::shared_ptr<FightStruct> fight_; // the fight that was started last
  float firstDayDamage_ = 1;
  std::array<int64_t, BudgetCount> goldSpent_{};
  int64_t diamondsSpent_ = 0;
  int day_ = 0;
  int battlesLeft_ = 0;      // remaining time of this session, measured in average battles
  std::size_t nextMode_ = 4; // index of the next mode in `kModes`; the size of `kModes` means that a mission is next
  std::map<std::pair<EDifficult, int>, FirstTry> firstTries_;
};
