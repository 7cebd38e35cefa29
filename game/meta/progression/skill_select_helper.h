// Which skills a battle offers: single ones at each level, whole series at special moments, and skills in shards.
#pragma once

#include "engine/base/random.h"
#include "game/meta/data/fight.h"
#include "game/shell/battle_tables.h"

#include <vector>

// What every offer of one battle depends on.
struct SkillOffer {
  const std::vector<const SkillSelectDeploy*>& allows; // rows of the classes that the player owns
  const FightRuntime& runtime;
  int chrId = 0;
  bool disableRange = false, disableSummon = false; // by the mission's words and the hero's chips
  std::vector<int> ineffective = {};                // by the words
};

struct SkillSelectHelper {
  static int GetSkillNeedLevel(int rarity);
  static int GetSkillProb(int rarity);

  // Up to maxCount different skills; fillers take the place of missing ones.
  static std::vector<int> RandomSkill(engine::Random& random, const SkillOffer& offer, int maxCount, int currLevel,
                                      bool disableDebris);
  // Series of one class and branch of which nothing is learned yet. maxRarity 0: no limit.
  static std::vector<std::vector<int>> RandomSkillFullMode(engine::Random& random, const SkillOffer& offer,
                                                           int maxCount, int maxRarity);

  // The record of a kind of shard that the battle has brought up; null for an unknown one.
  static const SkillDebrisData* ActiveDebris(FightRuntime& runtime, int skillId, int needCount);
  // One more shard was chosen: the skill to teach once there are enough, else 0.
  static int OnLearnDebrisSkill(FightRuntime& runtime, int skillId);
};
