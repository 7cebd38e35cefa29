// Move mode Direct: walks straight to the target and stops at a distance. Wind moves only monsters with this mode.
#include "game/combat/monsters/movement.h"
#include "game/combat/monsters/systems.h"

namespace Combat {
namespace {

// Parameters of the move mode.
struct Direct {
  float Speed = 0, StopDist = 0;
  float KeepPercent = 0; // share of StopDist; the monster backs away from a target that is closer
  FIELDS(Direct, Speed, StopDist, KeepPercent)
};
void begin(const MoveInit& monster, const Direct& params) {
  monster.speed = params.Speed;
  monster.put(MonsterDirectMove{.CanTurn = monster.canTurn,
                                .Speed = params.Speed,
                                .StopDist = params.StopDist,
                                .KeepPercent = params.KeepPercent});
}

void walk(MoveContext& monster, const MonsterDirectMove& mode) {
  if (!monster.target.HasTarget) return monster.standStill();
  if (mode.CanTurn) monster.face(monster.target.Pos);
  if (monster.isRooted() || monster.isAttacking()) return monster.standStill();

  const float step = monster.speed(mode.Speed) * monster.dt;
  const vec3 offset = monster.target.Pos - monster.position;
  const float squaredDistance = glm::dot(offset, offset);
  const float minDistance = mode.StopDist * mode.KeepPercent;
  if (squaredDistance > mode.StopDist * mode.StopDist)
    monster.moveTo(monster.position + normalizeOrZero(offset) * step, step);
  else if (mode.KeepPercent > 0 && squaredDistance < minDistance * minDistance)
    monster.moveTo(monster.position - normalizeOrZero(offset) * step, step);
  else monster.standStill();
  CreatureHelper::CalcWindPos(monster.world, monster.creature, monster.position);
}

MOVE(Direct, MonsterMoveDirectSystem::run)

} // namespace

void MonsterMoveDirectSystem::run(World& world) { moveMonsters<MonsterDirectMove>(world, walk); }

} // namespace Combat
