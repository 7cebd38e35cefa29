// Base of all skill actions. Instead of changing the battle directly, an action queues requests, events and states that
// other systems handle in the next frame.
//
// An action is a struct that names its parameters and a function `act`, registered under the struct's name:
//
//   struct Heal {
//     float Share = 0;
//     FIELDS(Heal, Share) // first parameter of the action in the Skill table
//   };
//   void act(const ActionContext& c, const Heal& heal) { ... }
//   ACTION(Heal)
#pragma once

#include "engine/base/maths.h"
#include "engine/ecs/transform.h"
#include "game/combat/hero/skills/action_context.h"
#include "game/combat/world/battle.h"
#include "game/combat/world/kinds.h"

namespace Combat {

struct ActionKind {
  ESkillAction Member{}; // the action's enumerator
  std::vector<Parameter> Parameters;
  void (*Run)(const ActionContext&) = nullptr;      // performs the action
  Fault (*Check)(std::span<const float>) = nullptr; // returns the first error in the parameters
  bool ForHeroes = false;  // monsters cannot use the action; set if its struct has a member ForHeroes
  bool GivesBuffs = false; // the action applies the buffs in its parameters; set if its struct has a member GivesBuffs
};
using ActionKinds = KindRegistry<ActionKind>;

template<class Params> bool addAction(std::string_view name) {
  ActionKind kind{.Member = findOrAddMember<ESkillAction>(name),
                  .Parameters = describeParams<Params>(),
                  .Run = [](const ActionContext& c) { act(c, readParams<Params, float>(c.parameterValues())); },
                  .Check = checkParams<Params, float>};
  if constexpr (requires { Params::ForHeroes; }) kind.ForHeroes = true;
  if constexpr (requires { Params::GivesBuffs; }) kind.GivesBuffs = true;
  ActionKinds::add(std::move(kind));
  return true;
}
#define ACTION(Name) [[maybe_unused]] const bool has##Name = addAction<Name>(#Name);

// ---- helpers for actions

inline vec3 withoutZ(vec3 v) { return {v.x, v.y, 0}; }

// Returns null if the entity is not a creature.
inline CreatureProperties* creature(const ActionContext& c, Entity entity) {
  return c.world.get<CreatureProperties>(entity);
}
// Returns null if the entity has no position.
inline const vec3* positionOf(const ActionContext& c, Entity entity) {
  const auto* transform = c.world.get<LocalTransform>(entity);
  return transform ? &transform->position : nullptr;
}
// Returns the factor by which the master enlarges its bullets and skill effects.
inline float skillScale(const ActionContext& c) {
  const CreatureProperties* master = creature(c, c.master);
  return master ? master->ScaleWithSkill : 1;
}
// Returns whether the skill belongs to the hero that the player controls.
inline bool isLocalPlayer(const ActionContext& c) { return c.world.get<LocalPlayerTag>(c.master) != nullptr; }
// Returns the direction from a position to the target. If both are equal, returns the direction that the master faces.
inline vec3 aimFrom(const ActionContext& c, vec3 from) {
  const vec3 direction = normalizeOrZero(withoutZ(c.point - from));
  const CreatureProperties* master = creature(c, c.master);
  return direction == vec3(0) && master ? withoutZ(master->FaceForward) : direction;
}

} // namespace Combat
