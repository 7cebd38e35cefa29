// Move mode PatrolEnemyDirection: aims at the target once and runs a fixed distance in that direction. Then it aims
// again, stops, or dies.
#include "game/combat/monsters/movement.h"
#include "game/combat/monsters/systems.h"
#include "game/shell/math_helper.h"

namespace Combat {
namespace {

// A run counts as finished this close to its end point. Check demands a longer Distance, as a
// newly aimed run would otherwise be over before its first step.
constexpr float kArrivalDistance = 0.5f;

// Parameters of the move mode.
struct PatrolEnemyDirection {
  float Speed = 0, Distance = 0;
  bool Loop = false, EndDestroy = false; // then Loop aims again, EndDestroy kills the monster
  FIELDS(PatrolEnemyDirection, Speed, Distance, Loop, EndDestroy)
  Fault Check() const { return Distance > kArrivalDistance ? Fault{} : Fault{2, "it has to be above 0.5"}; }
};
void begin(const MoveInit& monster, const PatrolEnemyDirection& params) {
  monster.put(
      MonsterMovePatrolEnemyDirection{.CanTurn = monster.canTurn,
                                      .Speed = params.Speed,
                                      .MaxDist = params.Distance,
                                      .Loop = params.Loop,
                                      .EndDestroy = params.EndDestroy,
                                      .LocalCenterPos = monster.spawnParams.CenterPos - monster.spawnParams.BornPos});
}

// The direction runs from the centre of the group, not from the monster, so members that share a
// centre stay parallel. With the monster at (2, 0, 0), LocalCenterPos (-2, 0, 0), the target at
// (0, 10, 0) and MaxDist 5, TargetPos becomes (2, 5, 0).
void aim(const MoveContext& monster, MonsterMovePatrolEnemyDirection& mode) {
  mode.HasTarget = true;
  mode.TargetPos =
      monster.position + normalizeOrZero(monster.target.Pos - (monster.position + mode.LocalCenterPos)) * mode.MaxDist;
}

void walk(MoveContext& monster, MonsterMovePatrolEnemyDirection& mode) {
  // An interrupted run keeps its TargetPos and continues towards it later.
  if (!monster.target.HasTarget || monster.isRooted()) return monster.standStill();
  if (!mode.HasTarget) aim(monster, mode);
  const vec3 offset = mode.TargetPos - monster.position;
  if (glm::dot(offset, offset) > kArrivalDistance * kArrivalDistance) {
    const float step = monster.speed(mode.Speed) * monster.dt;
    monster.moveTo(MathHelper::MoveTowards(monster.position, mode.TargetPos, step), step);
  } else {
    monster.standStill();
    // EndDestroy wins over Loop. A monster whose EnterDieTag is already enabled keeps that tag
    // unchanged.
    if (mode.EndDestroy) {
      if (!monster.world.isEnabled<EnterDieTag>(monster.entity))
        monster.world.frameEnd.put(monster.entity, EnterDieTag{.BanDrop = true});
      return;
    }
    // Without Loop, TargetPos stays as it is, so the monster ends up in this branch again and
    // keeps standing.
    if (mode.Loop) aim(monster, mode);
  }
  if (mode.CanTurn) monster.face(mode.TargetPos);
}

MOVE(PatrolEnemyDirection, MonsterMovePatrolDirSystem::run)

} // namespace

void MonsterMovePatrolDirSystem::run(World& world) { moveMonsters<MonsterMovePatrolEnemyDirection>(world, walk); }

} // namespace Combat
