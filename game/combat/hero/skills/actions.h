// All that skills can do. Nothing here changes the battle at once: an action leaves requests, events and states that
// others serve in the next frame.
//
// An action is a struct with the meaning of its parameters and a function, entered under the struct's name:
//
//   struct Heal {
//     float Share = 0;
//     FIELDS(Heal, Share) // End_1_Param1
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
  ESkillAction Member{};
  std::vector<Parameter> Parameters;
  void (*Run)(const ActionContext&) = nullptr;
  Fault (*Check)(std::span<const float>) = nullptr;
  bool ForHeroes = false;  // monsters can't do it: static constexpr bool ForHeroes = true
  bool GivesBuffs = false; // those that its parameters name, in the same way
};
using ActionKinds = KindRegistry<ActionKind>;

template<class Params> bool addAction(std::string_view name) {
  ActionKind kind{.Member = findOrAddMember<ESkillAction>(name),
                  .Parameters = describeParams<Params>(),
                  .Run = [](const ActionContext& c) { act(c, readParams<Params, float>(c.numbers())); },
                  .Check = checkParams<Params, float>};
  if constexpr (requires { Params::ForHeroes; }) kind.ForHeroes = true;
  if constexpr (requires { Params::GivesBuffs; }) kind.GivesBuffs = true;
  ActionKinds::add(std::move(kind));
  return true;
}
#define ACTION(Name) [[maybe_unused]] const bool has##Name = addAction<Name>(#Name);

// ---- what many actions need

inline vec3 planar(vec3 v) { return {v.x, v.y, 0}; }

inline CreatureProperties* creature(const ActionContext& c, Entity entity) {
  return c.world.get<CreatureProperties>(entity);
}
// Null without a place.
inline const vec3* positionOf(const ActionContext& c, Entity entity) {
  const auto* transform = c.world.get<LocalTransform>(entity);
  return transform ? &transform->position : nullptr;
}
inline float skillScale(const ActionContext& c) {
  const CreatureProperties* master = creature(c, c.master);
  return master ? master->ScaleWithSkill : 1;
}
inline bool isLocalPlayer(const ActionContext& c) { return c.world.get<LocalPlayerTag>(c.master) != nullptr; }
// From a place to the target. Who aims at himself means the way he faces.
inline vec3 aimFrom(const ActionContext& c, vec3 from) {
  const vec3 direction = normalizeOrZero(planar(c.point - from));
  const CreatureProperties* master = creature(c, c.master);
  return direction == vec3(0) && master ? planar(master->FaceForward) : direction;
}

} // namespace Combat
