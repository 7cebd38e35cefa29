// The stages that follow a fired trigger, each one frame after the one before it. SkillOtherSystem runs first in the
// frame, so that AfterSkillCast tells of the target of the cast which it reports.
#pragma once

namespace engine {
struct World;
}

namespace Combat {
using engine::World;

struct SkillOtherSystem { // a cast result becomes the skill's up to six actions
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
