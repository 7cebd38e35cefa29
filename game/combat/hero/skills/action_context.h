// What an action of a skill has at hand.
#pragma once

#include "game/combat/hero/skills.h"

#include <array>

namespace Combat {

struct ActionContext {
  World& world;
  Entity skill;
  const SkillTag& tag;
  const SkillConfig& config;
  const SkillActionConfig& params;
  Entity master;
  vec3 startPoint;   // where the skill starts
  Entity target;     // none for a target that is only a place
  vec3 point;        // where the target is now
  vec3 chosenAt;     // where it was when it was chosen
  AtkValue atkValue; // the skill's, or that of the bullet which carried the cast

  std::array<float, 8> numbers() const { // of its row
    const SkillActionConfig& p = params;
    return {p.Param1, p.Param2, p.Param3, p.Param4, p.Param5, p.Param6, p.Param7, p.Param8};
  }
};

} // namespace Combat
