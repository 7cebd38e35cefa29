// Move mode Round: circles around the master.
#include "engine/base/maths.h"
#include "game/combat/monsters/movement.h"
#include "game/combat/monsters/systems.h"
#include "game/shell/math_helper.h"

#include <cmath>

namespace Combat {
namespace {

struct Round {
  int Circle = 0; // summons of one circle are spread evenly
  float Turn = 0; // speed; 57.3 is one full turn a second
  float Distance = 0;
  FIELDS(Round, Circle, Turn, Distance)
};
void begin(const MoveInit& monster, const Round& params) {
  monster.speed = params.Turn * kToRadians;
  monster.put(
      MonsterAroundMove{monster.canTurn, monster.spawnParams.BornAngle, monster.speed, params.Distance, params.Circle});
}

void walk(MoveContext& monster, MonsterAroundMove& mode) {
  if (monster.isRooted()) return monster.standStill();
  monster.creature.bRoundMove = true;
  mode.AroundAngle += std::fmod(monster.speed(mode.Speed) * 360 * monster.dt, 360.0f);
  monster.moveTo(anchorOf(monster) + MathHelper::GetCirclePos(mode.AroundAngle, mode.Dist));
  if (mode.CanTurn && monster.target.HasTarget) monster.face(monster.target.Pos);
}

MOVE(Round, MonsterMoveAroundSystem::run)

} // namespace

void MonsterMoveAroundSystem::run(World& world) { moveMonsters<MonsterAroundMove>(world, walk); }

} // namespace Combat
