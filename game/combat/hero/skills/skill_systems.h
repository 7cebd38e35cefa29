// The stages after a skill's trigger has fired, one frame each. SkillOtherSystem runs before the others, so that the
// event AfterSkillCast contains the target of the cast that it reports.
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
