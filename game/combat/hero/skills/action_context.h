// What an action of a skill has at hand. P1 to P8 of the table are params.Param1 to params.Param8.
#pragma once

#include "game/combat/hero/skills.h"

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
};

} // namespace Combat
