// Move mode FollowMaster: stays at a fixed position beside the master, and moves faster when it is farther away.
#include "game/combat/monsters/movement.h"
#include "game/combat/monsters/systems.h"
#include "game/shell/math_helper.h"

#include <algorithm>

namespace Combat {
namespace {

// Parameters of the move mode.
struct FollowMaster {
  int Circle = 0; // summons with the same number are spread evenly around their master
  float Distance = 0;
  FIELDS(FollowMaster, Circle, Distance)
  Fault Check() const { return Distance > 0 ? Fault{} : Fault{2, "it has to be above 0"}; }
};
void begin(const MoveInit& monster, const FollowMaster& params) {
  monster.offsetBornPos(static_cast<float>(params.Circle));
  monster.put(MonsterMoveFollowMaster{params.Distance, monster.spawnParams.BornAngle, params.Circle});
}

constexpr float kArrivalDistance = 0.1f;

void walk(MoveContext& monster, MonsterMoveFollowMaster& mode) {
  if (monster.isRooted() || mode.KeepDist <= 0) return monster.standStill();
  const vec3 goal = anchorOf(monster) + MathHelper::GetCirclePos(mode.Angle, mode.KeepDist);
  const float distance = glm::distance(monster.position, goal);
  const float speed = distance / mode.KeepDist * 3;
  monster.creature.MoveSpeedResult = speed;
  const float step = std::min(speed * monster.dt, distance);
  if (distance > kArrivalDistance)
    monster.moveTo(monster.position + normalizeOrZero(goal - monster.position) * step, step);
  else monster.standStill();
  if (!monster.isAttacking()) monster.face(goal);
}

MOVE(FollowMaster, MonsterMoveFollowMasterSystem::run)

} // namespace

void MonsterMoveFollowMasterSystem::run(World& world) { moveMonsters<MonsterMoveFollowMaster>(world, walk); }

} // namespace Combat
