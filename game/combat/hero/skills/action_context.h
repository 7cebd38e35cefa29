// Everything that the function of a skill action can use.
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
  vec3 startPoint;   // position at which the skill starts
  Entity target;     // null if the target is only a position
  vec3 point;        // current position of the target
  vec3 chosenAt;     // position of the target when it was chosen
  AtkValue atkValue; // attack values of the skill or, if the skill was cast with a bullet, of the bullet

  std::array<float, 8> parameterValues() const { // parameters of the action's table row
    const SkillActionConfig& p = params;
    return {p.Param1, p.Param2, p.Param3, p.Param4, p.Param5, p.Param6, p.Param7, p.Param8};
  }
};

} // namespace Combat
