// A simple player who has half an hour a day and buys nothing. He comes in the morning and in the evening, takes what
// lies ready, fights wherever there is something new, and spends what he has on one hero, one gun and his talents.
#pragma once

#include "engine/base/random.h"
#include "game/meta/data/fight.h"
#include "tools/days/rates.h"

#include <array>
#include <map>
#include <memory>
#include <utility>

// How far he is at the end of a day.
struct DayReport {
  int nights = 0; // passed, over all three difficulties
  int heroLevel = 0, heroStar = 0, gunLevel = 0, talents = 0, roleLevel = 0;
  float damage = 0; // of his gun, against the first day's
  int gold = 0;     // that came in
  int diamonds = 0; // the same
};

// The first time that he tried a night.
struct FirstTry {
  int day = 0, star = 0;
  float damage = 0;
  bool won = false;
};

class DayPlayer {
public:
  DayPlayer(const WinRates& rates, uint32_t seed);                                                 // a new record
  DayReport playDay();                                                                             // one day
  const std::map<std::pair<EDifficult, int>, FirstTry>& firstTries() const { return firstTries_; } // by mission

private:
  void visit(int battles);
  void collect();
  int fight();
  bool fightMission();
  bool dailyChallenge();
  bool expedition();
  bool huntSlimes();
  bool endless();
  bool winsChallenge(float weakness = 0); // the monsters of a challenge
  void sweep();
  void farm(EChallengeType type);
  void openBoxes();

  // ---- spending: whatever has had the least of its share comes next
  enum Budget { Hero, Talents, Gun, BudgetCount };
  void spend();
  bool buyUpgrade(Budget budget);
  int upgradeCost(Budget budget) const; // gold for the next step; 0 when something else is missing

  float damage() const;
  bool rollChance(float chance) { return random_.index(10000) < chance * 10000; }

  const WinRates& rates_;
  engine::Random random_;
  std::shared_ptr<FightStruct> fight_; // the last that began
  float firstDamage_ = 1;
  std::array<int64_t, BudgetCount> spent_{};
  int64_t diamondsSpent_ = 0;
  int day_ = 0;
  int battlesLeft_ = 0;      // left of his half hour, in usual battles
  std::size_t nextMode_ = 4; // the mode that comes next; after the last one a night
  std::map<std::pair<EDifficult, int>, FirstTry> firstTries_;
};
