// Runs one battle without the lobby: sets it up from the tables, offers skills, revives the hero once and records the
// result. A bot or a person controls the hero.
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
  EDifficult difficult = EDifficult::Normal;
  std::vector<int> skills;       // additional skills of the hero at the start
  std::vector<int> classes;      // skill classes that level-ups offer; empty: those of a new player
  std::vector<int> missionWords; // ids of the mission's modifiers; empty: those of its difficulty
  float attack = 1;              // factor on all attack values
  int star = 1;                  // the hero's stars, 1 to 6
  float practice = 0;            // skill of the bot, 0 to 1; see BattleBot
  uint32_t seed = 1;
  float seconds = 900; // time limit
  // Whether a person controls the hero instead of the bot.
  bool byHand = false;
};

struct BattleResult {
  std::string result; // "won" or "lost"; empty if the time limit was reached
  float seconds = 0;
  // `dropped` is all experience that monsters dropped, collected or not.
  int level = 1, kills = 0, gold = 0, experience = 0, dropped = 0;
  // For each hit on the hero, the id of the attacking monster.
  std::vector<int> hurtBy;
  float longestWait = 0; // longest time between two level-ups, in seconds
  bool revived = false;
  std::string hash; // hash of the battle's final state; equal battles have equal hashes
  FIELDS(BattleResult, result, seconds, level, kills, gold, experience, dropped, hurtBy, longestWait, revived, hash)
};

class Session {
public:
  explicit Session(const BattleOptions& options);
  ~Session();
  BattleResult play();

  // Runs one frame of 1/60 s.
  void step();
  bool isOver() const { return !result_.result.empty() || result_.seconds >= options_.seconds; }
  const BattleResult& currentResult() const { return result_; }
  BattleResult result(); // includes the hash of the current state

  // Input of a person. While a person plays, the battle is paused whenever there are skills to choose from.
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
  BattleBot bot_;
  engine::Random random_;
  // A choice between `count` skills. `level` is the hero's level.
  struct Choice {
    int count = 0, level = 0;
    bool beforeBattle = false;
  };
  std::vector<Choice> pendingChoices_; // choices that the player still has to make
  std::vector<int> offer_;
  bool pausedForChoice_ = false;
  bool awaitsRevive_ = false;
  float skillCooldown_ = 0;
  float lastLevelTime_ = 0; // time of the last level-up
  // Whether the battle's random generator has received the seed.
  bool seeded_ = false;
};
