// Move mode FollowMaster: stays at a fixed place beside the master, moving faster the farther it is behind.
#include "game/combat/monsters/movement.h"
#include "game/combat/monsters/systems.h"
#include "game/shell/math_helper.h"

#include <algorithm>

namespace Combat {
namespace {

struct FollowMaster {
  int Circle = 0; // summons of one circle are spread evenly
  float Distance = 0;
  FIELDS(FollowMaster, Circle, Distance)
  Fault Check() const { return Distance > 0 ? Fault{} : Fault{2, "it has to be above 0"}; }
};
void begin(const MoveInit& monster, const FollowMaster& p) {
  monster.offsetBornPos(static_cast<float>(p.Circle));
  monster.put(MonsterMoveFollowMaster{p.Distance, monster.params.BornAngle, p.Circle});
}

constexpr float kNear = 0.1f;

void walk(MoveContext& monster, MonsterMoveFollowMaster& mode) {
  if (monster.rooted() || mode.KeepDist <= 0) return monster.stand();
  const vec3 slot = anchorOf(monster) + MathHelper::GetCirclePos(mode.Angle, mode.KeepDist);
  const float distance = glm::distance(monster.position, slot);
  const float speed = distance / mode.KeepDist * 3;
  monster.creature.MoveSpeedResult = speed;
  const float step = std::min(speed * monster.dt, distance);
  if (distance > kNear) monster.moveTo(monster.position + normalizeOrZero(slot - monster.position) * step, step);
  else monster.stand();
  if (!monster.attacking()) monster.face(slot);
}

MOVE(FollowMaster, MonsterMoveFollowMasterSystem::run)

} // namespace

void MonsterMoveFollowMasterSystem::run(World& world) { moveMonsters<MonsterMoveFollowMaster>(world, walk); }

} // namespace Combat
