// Move mode Round: circles around the master.
#include "engine/base/maths.h"
#include "game/combat/monsters/movement.h"
#include "game/combat/monsters/systems.h"
#include "game/shell/math_helper.h"

#include <cmath>

namespace Combat {
namespace {

// Parameters of the move mode.
struct Round {
  int Circle = 0; // summons with the same number are spread evenly around their master
  float Turn = 0; // speed: full turns a second * 57.3, because it is converted like degrees to radians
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
