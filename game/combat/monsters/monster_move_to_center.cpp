// A formation that closes in on its centre, and opens again when it loops.
#include "game/combat/monsters/movement.h"
#include "game/combat/monsters/systems.h"
#include "game/shell/math_helper.h"

namespace Combat {
namespace {

void walk(Walker& monster, MonsterMoveToCenter& mode) {
  if (monster.rooted()) return monster.stand();
  const vec3 goal = mode.ToCenter ? mode.CenterPos : mode.BornPos;
  const float step = mode.Speed * monster.dt;
  mode.Timer += monster.dt;
  if (mode.Timer < mode.MaxMoveTime && mode.Speed > 0) {
    monster.moveTo(MathHelper::MoveTowards(monster.position, goal, step), step);
  } else {
    monster.stand();
    if (mode.Loop && !(mode.Timer < mode.MaxMoveTime)) {
      mode.Timer = 0;
      mode.ToCenter = !mode.ToCenter;
    }
  }
  if (mode.CanTurn) monster.face(goal);
}

} // namespace

void MonsterMove_ToCenter::run(World& world) { moveMonsters<MonsterMoveToCenter>(world, walk); }

} // namespace Combat
