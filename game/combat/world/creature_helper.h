// Speed and direction of creatures. monsters/formations.h has the functions for their spawn positions.
#pragma once

#include "game/combat/presentation/views.h"
#include "game/combat/world/creature.h"

namespace Combat::CreatureHelper {

// Returns a summon's master, or the creature itself.
Entity OwnerOf(World& world, Entity creature);

// Returns whether the timed monster pause stops this creature. Heroes and their summons keep moving.
bool IsPausedMonster(World& world, const CreatureProperties& creature);

float CalcCharacterMoveSpeed(World& world, Entity hero);
float CalcMonsterMoveSpeed(World& world, Entity monster, float baseSpeed);

// Turns a monster towards a point. Its view flips at most five times a second.
void UpdateMonsterForward(World& world, vec3 selfPos, vec3 targetPos, CreatureProperties& creature, MatCommon* view);
// Returns whether skills can pull monsters with this collision type.
bool IsDynamicMonster(EMonsterCollisionType type);
// Adds to the distance that the creature has walked and triggers its OnMove1M skills for every unit.
void CountMoveDist(World& world, Entity creature, float moveDist);
// Moves `position` by the mission's wind, if the wind affects this type of creature.
void CalcWindPos(World& world, const CreatureProperties& creature, vec3& position);

// Returns the code that buff rows use for moving (1) and standing (2).
inline int GetMoveStateCode(bool inMove) { return inMove ? 1 : 2; }
// Returns the muzzle position relative to the creature's centre.
vec3 GetLocalMuzzlePos(World& world, Entity creature);
// Returns how many seconds a broken shield needs to recover.
float GetShieldCoolDown(World& world, Entity creature);

} // namespace Combat::CreatureHelper
