// Picks the random skills that a battle offers to the player: single skills at each new level, and whole series of
// skills at other times. Some skills must be collected in several shards.
#pragma once

#include "engine/base/random.h"
#include "game/meta/data/fight.h"
#include "game/shell/battle_tables.h"

#include <vector>

// Determines which skills can be offered to a hero.
struct SkillOffer {
  const std::vector<const SkillSelectDeploy*>& allows; // skills of all skill classes that the player has unlocked
  const FightRuntime& runtime;
  // Table row of the hero who learns the skill.
  int chrId = 0;
  bool disableRange = false, disableSummon = false; // set by the mission's modifiers and the hero's chips
  std::vector<int> ineffective = {};                // skills without effect under the modifiers
};

struct SkillSelectHelper {
  // Return the battle level from which skills of this rarity are offered, and the weight of each such skill in the
  // random choice.
  static int GetSkillNeedLevel(int rarity);
  static int GetSkillProb(int rarity);

  // Returns up to maxCount different skills. If too few can be offered, filler skills are added. With disableDebris,
  // skills that are collected in shards are excluded.
  static std::vector<int> RandomSkill(engine::Random& random, const SkillOffer& offer, int maxCount, int currLevel,
                                      bool disableDebris);
  // Returns series of which the hero has learned nothing yet. A series contains the common skills of a class and those
  // of one of its branches. maxRarity 0: no limit.
  static std::vector<std::vector<int>> RandomSkillFullMode(engine::Random& random, const SkillOffer& offer,
                                                           int maxCount, int maxRarity);

  // Returns how many shards of a skill the player has. Creates the entry when the battle first offers a shard; returns
  // null for an unknown skill.
  static const SkillDebrisData* ActiveDebris(FightRuntime& runtime, int skillId, int needCount);
  // Counts a chosen shard. Returns the skill to teach once there are enough shards, else 0.
  static int OnLearnDebrisSkill(FightRuntime& runtime, int skillId);
};
