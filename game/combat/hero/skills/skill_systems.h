// Systems that cast a skill after its trigger has fired, one step per frame: choose targets, cast, queue the actions,
// run them.
//
// SkillOtherSystem reports the last target in the event AfterSkillCast. It has to run before SkillCastSystem, which
// overwrites that target.
#pragma once

namespace engine {
struct World;
}

namespace Combat {
using engine::World;

struct SkillOtherSystem { // queues the skill's up to six actions for each finished cast
  static void run(World& world);
};

struct SkillTargetSystem { // chooses the targets of fired triggers
  static void run(World& world);
};

struct SkillCastSystem { // casts skills at their chosen targets
  static void run(World& world);
};

struct SkillActionSystem { // runs the queued actions
  static void run(World& world);
};

} // namespace Combat
