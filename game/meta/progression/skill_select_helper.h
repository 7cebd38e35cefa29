// Draws the skills that a battle offers: single ones at each level, whole series on special occasions, and shards.
#pragma once

#include "engine/base/random.h"
#include "game/meta/data/fight.h"
#include "game/shell/battle_tables.h"

#include <vector>

// What all offers of one battle depend on.
struct SkillOffer {
  const std::vector<const SkillSelectDeploy*>& allows; // rows of the classes that the player owns
  const FightRuntime& runtime;
  int chrId = 0;
  bool disableRange = false, disableSummon = false; // set by the mission's modifiers and the hero's chips
  std::vector<int> ineffective = {};                // skills without effect under the modifiers
};

struct SkillSelectHelper {
  static int GetSkillNeedLevel(int rarity);
  static int GetSkillProb(int rarity);

  // Returns up to maxCount different skills. Filler skills replace missing ones.
  static std::vector<int> RandomSkill(engine::Random& random, const SkillOffer& offer, int maxCount, int currLevel,
                                      bool disableDebris);
  // Returns whole series (one branch of a class) of which nothing is learned yet. maxRarity 0: no limit.
  static std::vector<std::vector<int>> RandomSkillFullMode(engine::Random& random, const SkillOffer& offer,
                                                           int maxCount, int maxRarity);

  // Returns the progress of a shard skill, created when the battle first offers it. Null for an unknown skill.
  static const SkillDebrisData* ActiveDebris(FightRuntime& runtime, int skillId, int needCount);
  // Counts a chosen shard. Returns the skill to teach once there are enough shards, else 0.
  static int OnLearnDebrisSkill(FightRuntime& runtime, int skillId);
};
