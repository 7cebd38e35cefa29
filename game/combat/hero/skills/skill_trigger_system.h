// Decides for every skill whether it fires.
#pragma once

#include "game/combat/hero/skills.h"
#include "game/combat/world/kinds.h"

#include <array>

namespace Combat {

struct SkillTriggerSystem {
  static void run(World& world);

  // Counts toward the next firing; at the needed count the chance decides, and counting starts anew.
  static bool CalcCountAndProb(World& world, SkillTag& tag, int neededCount, float probability, int added = 1);
};

// A skill that is being looked at.
struct TriggerContext {
  World& world;
  Entity skill;
  SkillTag& tag;
  const SkillConfig& config;
  float now;
  float deltaTime;

  void fire(const SkillTargetTags& trigger = {}) const { world.frameEnd.append(skill, trigger); }
  // The numbers of its trigger as their kind understands them.
  template<class Params> Params params() const {
    const SkillTriggerConfig& p = config.Trigger;
    return readParams<Params, float>(
        std::array{p.Param1, p.Param2, p.Param3, p.Param4, p.Param5, p.Param6, p.Param7, p.Param8});
  }
};

// ---- the kinds that answer an event, one row each in event_triggers.cpp

enum class EventTarget { None, Creature, Position }; // to the choice of targets

struct TriggerKind {
  ESkillTrigger Member{}, Event{}; // what it listens for
  std::vector<Parameter> Parameters;
  bool (*Answers)(const TriggerContext&, const SkillTriggerData&) = nullptr;
  EventTarget Hands{};
  bool OncePerFrame = false;
};
using TriggerKinds = KindRegistry<TriggerKind>;

void answerEvents(const TriggerContext& context, const List<SkillTriggerData>& events);

} // namespace Combat
