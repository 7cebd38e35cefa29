// How the battle gives skills to creatures, takes them away and tells them what has happened.
#pragma once

#include "game/combat/hero/skills.h"

namespace Combat {

struct CreateSkillBuffer;

// Table values can ask for any number; a mistake there must not stop the game.
inline constexpr int kMaxPerAction = 360; // shots, points, rounds
inline constexpr int kMaxSummons = 64;
int clampCount(int count, int limit, int skillId);

struct SkillHelper {
  // A lasting skill, there from the next frame on; ids of 0 or less are ignored.
  static void AddSkill(World& world, Entity creature, int skillId, const AtkValue& atkValue, vec3 startPos);
  static void RemoveSkill(World& world, Entity creature, int skillId);

  // Serve one request; for the skill factories, in the initialisation phase.
  static void CreateSkill(World& world, const CreateSkillBuffer& request);
  static void DeleteSkill(World& world, Entity creature, int skillId);

  // Everything, the skills cast by skills included.
  static void RemoveAllSkill(World& world, Entity creature);

  static bool IsValidSkill(World& world, Entity skill);
  static void DoAppendAction(World& world, Entity skill, const SkillActionConfig& action, Entity target, vec3 pos,
                             const AtkValue& atkValue);
  static bool CheckSkillEndContains(const SkillConfig& config, ESkillAction action);

  // Tells the master's skills; those that listen for this kind of event look at it in the next frame.
  static void DoSkillTrigger(World& world, Entity master, const SkillTriggerData& event);
};

} // namespace Combat
