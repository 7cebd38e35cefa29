// What an action of a skill has at hand.
#pragma once

#include "game/combat/hero/skills.h"

namespace Combat {

struct ActionContext {
  World& world;
  Changes& changes; // played back at the end of the frame
  Entity global;    // carries the request lists
  Entity localPlayer;

  Entity skill;
  const SkillTag& tag;
  const SkillConfig& config;
  Entity master;
  vec3 startPoint; // where the skill starts

  const SkillActionConfig& params;
  Entity target;      // none for a target that is only a place
  vec3 point;         // where the target is now
  vec3 recordedPoint; // where it was when it was chosen
  AtkValue atkValue;  // the skill's, or that of the bullet which carried the cast
};

using SkillAction = void (*)(const ActionContext&);

} // namespace Combat
