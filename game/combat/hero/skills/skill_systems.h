// The stages after a skill's trigger has fired, one frame each. SkillOtherSystem has to run before SkillCastSystem,
// which would overwrite the target that the event AfterSkillCast reports.
#pragma once

namespace engine {
struct World;
}

namespace Combat {
using engine::World;

struct SkillOtherSystem { // queues the skill's up to six actions for each cast result
  static void run(World& world);
};

struct SkillTargetSystem {
  static void run(World& world);
};

struct SkillCastSystem {
  static void run(World& world);
};

struct SkillActionSystem {
  static void run(World& world);
};

} // namespace Combat
