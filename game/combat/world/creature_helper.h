// How creatures move and turn. Where they appear stands in monsters/formations.h.
#pragma once

#include "game/combat/presentation/views.h"
#include "game/combat/world/creature.h"

namespace Combat::CreatureHelper {

// Who answers for what a creature does: a summon's master.
Entity OwnerOf(World& world, Entity creature);

// A stopped time holds monsters and what they carry, while heroes and their summons go on.
bool IsPausedMonster(World& world, const CreatureProperties& creature);

float CalcCharacterMoveSpeed(World& world, Entity hero);
float CalcMonsterMoveSpeed(World& world, Entity monster, float sourceSpeed);

// Turns a monster to a point; its view flips at most five times a second.
void UpdateMonsterForward(World& world, vec3 selfPos, vec3 targetPos, CreatureProperties& creature, MatCommon* view);
bool IsDynamicMonster(EMonsterCollisionType type);
// Adds what the creature has walked and tells its skills of every unit.
void CountMoveDist(World& world, Entity creature, float moveDist);
// The mission's wind, for those that it moves.
void CalcWindPos(World& world, const CreatureProperties& creature, vec3& position);

// What buff rows call moving (1) and standing (2).
inline int GetMoveStateCode(bool inMove) { return inMove ? 1 : 2; }
// From the creature's centre to where its shots leave.
vec3 GetLocalMuzzlePos(World& world, Entity creature);
// Seconds until a broken shield is whole again.
float GetShieldCoolDown(World& world, Entity creature);

} // namespace Combat::CreatureHelper
