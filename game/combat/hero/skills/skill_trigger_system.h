// Decides for every skill whether it fires.
#pragma once

#include "game/combat/hero/skills.h"

namespace Combat {

struct SkillTriggerSystem {
  static void run(World& world);

  // Counts toward the next firing; at the needed count the chance decides, and counting starts anew.
  static bool CalcCountAndProb(World& world, SkillTag& tag, int neededCount, float probability, int added = 1);
};

// A skill that is being looked at.
struct SkillMoment {
  World& world;
  Entity skill;
  SkillTag& tag;
  const SkillConfig& config;
  float now;
  float deltaTime;

  void fire(const SkillTargetTags& trigger = {}) const { world.frameEnd.append(skill, trigger); }
};

// The kinds that answer an event (event_triggers.cpp).
void answerEvents(const SkillMoment& moment, const List<SkillTriggerData>& events);

} // namespace Combat
