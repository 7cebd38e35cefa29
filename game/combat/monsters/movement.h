// What all ways of moving share: who moves in this frame, how fast, and what a step entails.
//
// A way of moving is a struct with the meaning of its parameters, what it leaves on a new monster, and its step. It is
// entered under the struct's name:
//
//   struct ZigZag {
//     float Speed = 0, Width = 0;
//     FIELDS(ZigZag, Speed, Width) // MoveParam1, MoveParam2
//   };
//   struct ZigZagMove { ... }; // the monster's component
//   void begin(const NewMover& monster, const ZigZag& p) { monster.put(ZigZagMove{...}); }
//   void walk(Walker& monster, ZigZagMove& mode) { ... }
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

// A monster that is being made, for the way of moving that its row names.
struct MoveInit {
  World& world;
  Entity entity;
  const SpawnMonsterProperties& spawn;
  const MonsterSpawnParams& params;
  bool canTurn;
  // Filled in as the way of moving wants it.
  vec3& bornPos;
  float& speed; // for the creature's record
  float& lifeTime;

  template<class Component> void put(Component component) const { world.initEnd.put(entity, std::move(component)); }
  // Born so far from its place, in any direction.
  void offsetBornPos(float distance) const;
};

struct MoveKind {
  EMonsterMoveMode Member{};
  std::vector<Parameter> Parameters;
  void (*Begin)(const MoveInit&, std::span<const float>) = nullptr;
  void (*Run)(World&) = nullptr; // the step of all monsters that move like this
  Fault (*Check)(std::span<const float>) = nullptr;
  bool NeedsFormation = false; // static constexpr bool NeedsFormation = true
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

struct MoveContext {
  World& world;
  Entity entity;
  CreatureProperties& creature;
  vec3& position;
  const MonsterTarget& target;
  float dt;

  bool rooted() const { return world.isEnabled<DisableMoveTag>(entity); }
  bool attacking() const { return world.isEnabled<MonsterAttacking>(entity); }

  // Units a second after all that hastens and slows it.
  float speed(float source) {
    creature.MoveSpeedResult = CreatureHelper::CalcMonsterMoveSpeed(world, entity, source);
    return creature.MoveSpeedResult;
  }
  void stand() { creature.InMove = false; }
  void moveTo(vec3 destination, float walked) {
    position = destination;
    creature.InMove = true;
    CreatureHelper::CountMoveDist(world, entity, walked);
  }
  void moveTo(vec3 destination) { moveTo(destination, glm::distance(position, destination)); }
  void face(vec3 point) {
    CreatureHelper::UpdateMonsterForward(world, position, point, creature, world.get<MatCommon>(entity));
  }
};

// Where the master is; the place of birth for those without one, or when he is gone.
inline vec3 anchorOf(const MoveContext& monster) {
  const SummonParent* parent = monster.world.get<SummonParent>(monster.entity);
  const WorldTransform* master = parent ? monster.world.get<WorldTransform>(parent->Value) : nullptr;
  return master ? master->position : monster.world.get<MonsterProperties>(monster.entity)->BornPos;
}

// Calls step(Walker&, Mode&) for each monster of this way of moving that is free to move.
template<class Mode, class Step> void moveMonsters(World& world, Step&& step, bool includeFrozen = false) {
  const bool pause = world.singleton<GlobalMonsterPause>()->InMonsterPause;
  const float dt = FrameDelta(world);
  world.each<Mode, CreatureProperties, LocalTransform, MonsterTarget>(
      [&](Entity entity, Mode& mode, CreatureProperties& creature, LocalTransform& transform,
          const MonsterTarget& target) {
        if ((pause && !creature.IsSummon) || creature.InDead || (creature.InFreeze && !includeFrozen)) return;
        MoveContext monster{world, entity, creature, transform.position, target, dt};
        step(monster, mode);
      });
}

} // namespace Combat
