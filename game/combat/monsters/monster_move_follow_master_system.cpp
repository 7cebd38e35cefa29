// At its place beside the master; the farther it lags behind, the faster it runs.
#include "game/combat/monsters/movement.h"
#include "game/combat/monsters/systems.h"
#include "game/shell/math_helper.h"

#include <algorithm>

namespace Combat {
namespace {

constexpr float kNear = 0.1f;

void walk(Walker& monster, MonsterMoveFollowMaster& mode) {
  if (monster.rooted() || mode.KeepDist <= 0) return monster.stand();
  const vec3 slot = anchorOf(monster) + MathHelper::GetCirclePos(mode.Angle, mode.KeepDist);
  const float distance = glm::distance(monster.position, slot);
  const float speed = distance / mode.KeepDist * 3;
  monster.creature.MoveSpeedResult = speed;
  const float step = std::min(speed * monster.dt, distance);
  if (distance > kNear) monster.moveTo(monster.position + unit(slot - monster.position) * step, step);
  else monster.stand();
  if (!monster.attacking()) monster.face(slot);
}

} // namespace

void MonsterMoveFollowMasterSystem::run(World& world) { moveMonsters<MonsterMoveFollowMaster>(world, walk); }

} // namespace Combat
