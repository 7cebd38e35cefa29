// Adds skills to creatures, removes them, and sends them the events of the battle.
#pragma once

#include "game/combat/hero/skills.h"

namespace Combat {

struct CreateSkillBuffer;

// Limits for counts from tables, so that a mistake in a table cannot stall the game.
inline constexpr int kMaxPerAction = 360; // shots, positions, rounds or items of one skill action
inline constexpr int kMaxSummons = 64;
// Returns `count`, but at most `limit`. Logs an error if the count was above.
int clampCount(int count, int limit, int skillId);

struct SkillHelper {
  // Requests a permanent skill, which is created in the next frame. Ignores ids of 0 or less.
  static void AddSkill(World& world, Entity creature, int skillId, const AtkValue& atkValue, vec3 startPos);
  static void RemoveSkill(World& world, Entity creature, int skillId);

  // CreateSkill and DeleteSkill handle one request each. FactorySkillSystem calls them in the initialisation phase.
  static void CreateSkill(World& world, const CreateSkillBuffer& request);
  static void DeleteSkill(World& world, Entity creature, int skillId);

  // Removes all skills, including those cast by other skills.
  static void RemoveAllSkill(World& world, Entity creature);

  static bool IsValidSkill(World& world, Entity skill);
  // Queues an action of the skill for the next frame.
  static void DoAppendAction(World& world, Entity skill, const SkillActionConfig& action, Entity target, vec3 pos,
                             const AtkValue& atkValue);
  // Returns whether the skill has the action.
  static bool CheckSkillEndContains(const SkillConfig& config, ESkillAction action);

  // Sends an event to those of the master's skills whose trigger listens to it. They handle it in the next frame.
  static void DoSkillTrigger(World& world, Entity master, const SkillTriggerData& event);
};

} // namespace Combat
