// Common code of the move modes of monsters.
//
// A move mode is a struct that names its parameters, a function that adds its component to a new monster, and a
// function that moves a monster each frame. It is registered under the struct's name:
//
//   struct ZigZag {
//     float Speed = 0, Width = 0;
//     FIELDS(ZigZag, Speed, Width) // MoveParam1 and MoveParam2 in the table
//   };
//   struct ZigZagMove { ... }; // the monster's component
//   void begin(const MoveInit& monster, const ZigZag& params) { monster.put(ZigZagMove{...}); }
//   void walk(MoveContext& monster, ZigZagMove& mode) { ... }
//   MOVE(ZigZag, [](World& world) { moveMonsters<ZigZagMove>(world, walk); })
#pragma once

#include "engine/ecs/transform.h"
#include "game/combat/actors/states.h"
#include "game/combat/monsters/monsters.h"
#include "game/combat/world/battle.h"
#include "game/combat/world/creature_helper.h"
#include "game/combat/world/factory_helper.h"
#include "game/combat/world/kinds.h"

namespace Combat {

// A new monster, as passed to the function `begin` of its move mode.
struct MoveInit {
  World& world;
  Entity entity;
  // The monster's spawn point. `spawnParams` has the values for this one monster.
  const SpawnMonsterProperties& spawn;
  const MonsterSpawnParams& spawnParams;
  bool canTurn;
  // `begin` can change these values.
  vec3& bornPos;
  float& speed;    // copied to CreatureProperties::MoveSpeed
  float& lifeTime; // seconds; 0 or less: lifetime of the monster's row

  // Adds a component to the monster.
  template<class Component> void put(Component component) const { world.initEnd.put(entity, std::move(component)); }
  // Moves the birth position by `distance` in a random direction.
  void offsetBornPos(float distance) const;
};

// A registered move mode.
struct MoveKind {
  EMonsterMoveMode Member{};                                        // the mode's enumerator
  std::vector<Parameter> Parameters;                                // for the content checker
  void (*Begin)(const MoveInit&, std::span<const float>) = nullptr; // adds the mode's component to a new monster
  void (*Run)(World&) = nullptr;                                    // moves all monsters that have this mode
  Fault (*Check)(std::span<const float>) = nullptr;                 // finds errors in the parameters
  // True if only members of a formation can have the mode. A mode's struct sets it with static constexpr bool
  // NeedsFormation = true.
  bool NeedsFormation = false;
};
using MoveKinds = KindRegistry<MoveKind>;

template<class Params> bool addMove(std::string_view name, void (*run)(World&)) {
  MoveKind kind{.Member = findOrAddMember<EMonsterMoveMode>(name),
                .Parameters = describeParams<Params>(),
                .Begin = [](const MoveInit& monster,
                            std::span<const float> numbers) { begin(monster, readParams<Params>(numbers)); },
                .Run = run,
                .Check = checkParams<Params, float>};
  if constexpr (requires { Params::NeedsFormation; }) kind.NeedsFormation = true;
  MoveKinds::add(std::move(kind));
  return true;
}
#define MOVE(Name, run) [[maybe_unused]] const bool has##Name = addMove<Name>(#Name, run);

// A monster that moves in this frame.
struct MoveContext {
  World& world;
  Entity entity;
  CreatureProperties& creature;
  vec3& position;
  const MonsterTarget& target;
  float dt; // seconds since the last frame

  bool isRooted() const { return world.isEnabled<DisableMoveTag>(entity); }
  bool isAttacking() const { return world.isEnabled<MonsterAttacking>(entity); }

  // Returns the monster's speed after all modifiers, in units per second.
  float speed(float baseSpeed) {
    creature.MoveSpeedResult = CreatureHelper::CalcMonsterMoveSpeed(world, entity, baseSpeed);
    return creature.MoveSpeedResult;
  }
  void standStill() { creature.InMove = false; }
  // Moves the monster. `walkedDistance` counts towards skills that are triggered by walking.
  void moveTo(vec3 destination, float walkedDistance) {
    position = destination;
    creature.InMove = true;
    CreatureHelper::CountMoveDist(world, entity, walkedDistance);
  }
  void moveTo(vec3 destination) { moveTo(destination, glm::distance(position, destination)); }
  void face(vec3 point) {
    CreatureHelper::UpdateMonsterForward(world, position, point, creature, world.get<MatCommon>(entity));
  }
};

// Returns the position of the monster's master, or the position where the monster appeared if it has no master.
inline vec3 anchorOf(const MoveContext& monster) {
  const SummonParent* parent = monster.world.get<SummonParent>(monster.entity);
  const WorldTransform* master = parent ? monster.world.get<WorldTransform>(parent->Value) : nullptr;
  return master ? master->position : monster.world.get<MonsterProperties>(monster.entity)->BornPos;
}

// Calls step(MoveContext&, Mode&) for each living monster with the component `Mode` that is neither frozen nor paused.
template<class Mode, class Step> void moveMonsters(World& world, Step&& step, bool includeFrozen = false) {
  const bool monstersPaused = world.singleton<GlobalMonsterPause>()->InMonsterPause;
  const float dt = FrameDelta(world);
  world.each<Mode, CreatureProperties, LocalTransform, MonsterTarget>(
      [&](Entity entity, Mode& mode, CreatureProperties& creature, LocalTransform& transform,
          const MonsterTarget& target) {
        if ((monstersPaused && !creature.IsSummon) || creature.InDead || (creature.InFreeze && !includeFrozen)) return;
        MoveContext monster{world, entity, creature, transform.position, target, dt};
        step(monster, mode);
      });
}

} // namespace Combat
