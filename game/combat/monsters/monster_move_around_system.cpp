// On a circle round the master.
#include "game/combat/monsters/movement.h"
#include "game/combat/monsters/systems.h"
#include "game/shell/math_helper.h"

#include <cmath>

namespace Combat {
namespace {

void walk(Walker& monster, MonsterAroundMove& mode) {
  if (monster.rooted()) return monster.stand();
  monster.creature.bRoundMove = true;
  mode.AroundAngle += std::fmod(monster.speed(mode.Speed) * 360 * monster.dt, 360.0f);
  monster.moveTo(anchorOf(monster) + MathHelper::GetCirclePos(mode.AroundAngle, mode.Dist));
  if (mode.CanTurn && monster.target.HasTarget) monster.face(monster.target.Pos);
}

} // namespace

void MonsterMoveAroundSystem::run(World& world) { moveMonsters<MonsterAroundMove>(world, walk); }

} // namespace Combat
