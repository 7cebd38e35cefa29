/*
 * Shifts a new monster's birth position in a random direction and, on each run, calls the
 * registered move modes one after another.
 */
#include "game/combat/monsters/movement.h"

#include "game/combat/monsters/systems.h"
#include "game/shell/math_helper.h"

namespace Combat {

void MoveInit::offsetBornPos(float distance) const {
  bornPos += distance * MathHelper::GetForwardByAngle(world.singleton<RandomSeeds>()->unit() * 360);
}

void MonsterMoveSystem::run(World& world) {
  MoveKinds::each([&](const MoveKind& kind) { kind.Run(world); });
}

} // namespace Combat
