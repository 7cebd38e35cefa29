// The lobby's side of one battle, without windows: it sets the battle up from the tables, lets the player choose
// skills, revives him once and keeps count. The player is the simple one, or whoever sits before the screen.
#pragma once

#include "engine/base/fields.h"
#include "game/meta/data/enums.h"
#include "game/meta/data/fight.h"
#include "game/meta/progression/skill_select_helper.h"
#include "game/shell/battle_tables.h"
#include "game/shell/data_transfer.h"
#include "tools/battle/player.h"

#include <string>
#include <vector>

struct BattleOptions {
  int mission = 1, hero = 601, gun = 501;
  EDifficult difficult = EDifficult::Normal; // of a night
  std::vector<int> skills;                   // beside those of the hero
  std::vector<int> classes;                  // whose skills are on offer; empty: those of a new player
  std::vector<int> words;                    // on the night; empty: those of its difficulty
  float attack = 1;                          // factor on all that he has
  int star = 1;                              // of the hero
  float practice = 0;                        // of the player, 0 to 1
  uint32_t seed = 1;
  float seconds = 900; // of battle, at most
  bool byHand = false;
};

struct BattleResult {
  std::string result; // won or lost; empty when the time was up first
  float seconds = 0;
  int level = 1, kills = 0, gold = 0, experience = 0, dropped = 0; // dropped: experience, also what he left behind
  std::vector<int> hurtBy;                                         // the monster of each hit that he took
  float longestWait = 0;                                           // for a level, seconds
  bool revived = false;
  std::string hash; // of the final state
  FIELDS(BattleResult, result, seconds, level, kills, gold, experience, dropped, hurtBy, longestWait, revived, hash)
};

class Session {
public:
  explicit Session(const BattleOptions& options);
  ~Session();
  BattleResult play();

  // For whoever wants to watch, frame by frame.
  void step();
  bool over() const { return !result_.result.empty() || result_.seconds >= options_.seconds; }
  const BattleResult& currentResult() const { return result_; }
  BattleResult result(); // with the hash of the present state

  // Played by hand, the battle waits for these.
  void setByHand(bool byHand);
  const std::vector<int>& offer() const { return offer_; } // skills to choose from
  void chooseSkill(int skill);
  bool canRevive() const { return awaitsRevive_; }
  void revive();
  float skillCooldown() const { return skillCooldown_; } // seconds until the hero's skill is ready
  void fireSkill();

private:
  void handleEvent(const EventData& event);
  void recordHits(engine::World& battle);
  void gainExperience(int amount);
  void reachLevel(int newLevel);
  SkillOffer makeSkillOffer() const;
  void offerNext();
  void takeSkillSeries(int count);
  void learn(int skill);
  RuntimeChr& hero() { return runtime_.RuntimeChr[0]; }

  BattleOptions options_;
  BattleResult result_;
  FightRuntime runtime_;
  std::vector<const SkillSelectDeploy*> allowedSkills_;
  SimplePlayer player_;
  engine::Random random_;
  struct Choice {
    int count = 0, level = 0;
    bool opening = false;
  };
  std::vector<Choice> pendingChoices_; // the player has gained and not yet made
  std::vector<int> offer_;
  bool pausedForChoice_ = false; // the battle, for a choice
  bool awaitsRevive_ = false;
  float skillCooldown_ = 0;
  float lastLevelTime_ = 0; // when he reached it
  bool seeded_ = false;
};
