// The stages after a skill's trigger has fired, one frame each. SkillOtherSystem has to run before SkillCastSystem,
// which would overwrite the target that the event AfterSkillCast reports.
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
