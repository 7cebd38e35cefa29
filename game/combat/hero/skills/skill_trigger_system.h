// Decides for every skill whether its trigger fires.
#pragma once

#include "game/combat/hero/skills.h"
#include "game/combat/world/kinds.h"

#include <array>

namespace Combat {

struct SkillTriggerSystem {
  static void run(World& world);

  // Adds `added` to the skill's event counter. When the counter reaches `neededCount`, resets it and returns true with
  // the given probability (0: always).
  static bool CalcCountAndProb(World& world, SkillTag& tag, int neededCount, float probability, int added = 1);
};

// The skill whose trigger is evaluated.
struct TriggerContext {
  World& world;
  Entity skill;
  SkillTag& tag;
  const SkillConfig& config;
  float now;
  float deltaTime;

  void fire(const SkillTargetTags& trigger = {}) const { world.frameEnd.append(skill, trigger); }
  // Returns the parameters of the trigger's table row as a struct.
  template<class Params> Params params() const {
    const SkillTriggerConfig& p = config.Trigger;
    return readParams<Params, float>(
        std::array{p.Param1, p.Param2, p.Param3, p.Param4, p.Param5, p.Param6, p.Param7, p.Param8});
  }
};

// ---- triggers that react to events, registered in event_triggers.cpp

enum class EventTarget { None, Creature, Position }; // part of the event that is passed to the target selection

struct TriggerKind {
  ESkillTrigger Member{}, Event{}; // Member: type of the trigger. Event: type of the events that it listens to.
  std::vector<Parameter> Parameters;
  // Returns whether the event fires the trigger.
  bool (*FiresOn)(const TriggerContext&, const SkillTriggerData&) = nullptr;
  // Part of the event that is passed to the target selection.
  EventTarget Hands{};
  bool OncePerFrame = false; // handles at most one event a frame
};
using TriggerKinds = KindRegistry<TriggerKind>;

// Fires the skill's trigger for each event that matches it.
void fireForEvents(const TriggerContext& context, const List<SkillTriggerData>& events);

} // namespace Combat
