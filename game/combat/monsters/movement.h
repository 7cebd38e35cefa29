// What all ways of moving share: who moves in this frame, how fast, and what a step entails.
#pragma once

#include "engine/ecs/transform.h"
#include "game/combat/actors/states.h"
#include "game/combat/monsters/monsters.h"
#include "game/combat/world/battle.h"
#include "game/combat/world/creature_helper.h"

namespace Combat {

struct Walker {
  World& world;
  Entity entity;
  CreatureProperties& creature;
  vec3& position;
  const MonsterTarget& target;
  float dt;

  bool rooted() const { return world.on<DisableMoveTag>(entity); }
  bool attacking() const { return world.on<MonsterAttacking>(entity); }

  // Units a second after all that hastens and slows it.
  float speed(float source) {
    creature.MoveSpeedResult = CreatureHelper::CalcMonsterMoveSpeed(world, entity, source);
    return creature.MoveSpeedResult;
  }
  void stand() { creature.InMove = false; }
  void moveTo(vec3 place, float walked) {
    position = place;
    creature.InMove = true;
    CreatureHelper::CountMoveDist(world, entity, walked);
  }
  void moveTo(vec3 place) { moveTo(place, glm::distance(position, place)); }
  void face(vec3 point) {
    CreatureHelper::UpdateMonsterForward(world, position, point, creature, world.get<MatCommon>(entity));
  }
};

// Where the master is; the place of birth for those without one, or when he is gone.
inline vec3 anchorOf(const Walker& monster) {
  const SummonParent* parent = monster.world.get<SummonParent>(monster.entity);
  const WorldTransform* master = parent ? monster.world.get<WorldTransform>(parent->Value) : nullptr;
  return master ? master->position : monster.world.get<MonsterProperties>(monster.entity)->BornPos;
}

// Calls step(Walker&, Mode&) for each monster of this way of moving that is free to move.
template<class Mode, class Step> void moveMonsters(World& world, Step&& step, bool frozenOnesToo = false) {
  const bool pause = world.one<GlobalMonsterPause>()->InMonsterPause;
  const float dt = FrameDelta(world);
  world.each<Mode, CreatureProperties, LocalTransform, MonsterTarget>(
      [&](Entity entity, Mode& mode, CreatureProperties& creature, LocalTransform& transform,
          const MonsterTarget& target) {
        if ((pause && !creature.IsSummon) || creature.InDead || (creature.InFreeze && !frozenOnesToo)) return;
        Walker monster{world, entity, creature, transform.position, target, dt};
        step(monster, mode);
      });
}

} // namespace Combat
