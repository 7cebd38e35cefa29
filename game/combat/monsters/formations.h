// Where monsters appear around a point, and how formations are laid out. CreatureHelper's other half moves creatures.
#pragma once

#include "game/combat/monsters/spawn.h"

namespace Combat::CreatureHelper {

// On a map of limited width or height the area lies round the map's axis instead of the position's own coordinate.
// Each draws from the battle's random source.
vec3 GetRandomShapePosition(World&, const SpawnArea&, vec3 position);
vec3 RandomEllipsePosition(World&, vec3 position, float width, float height, float randomRange);
vec3 RandomRectanglePosition(World&, vec3 position, float width, float height, float randomRange);
vec3 RandomHorizPosition(World&, vec3 position, float width, float height, float randomRange);
vec3 RandomVertPosition(World&, vec3 position, float width, float height, float randomRange);

int GetFormationMonsterCount(ESpawnShape, float splitInterval, float width, float height);

// The members are made at once in the list that ends the initialisation phase.
void SpawnFormationOval(World&, int monsterId, const SpawnMonsterProperties&, float hp, const AtkValue&, vec3 centre,
                        const SpawnMonsterFormation&);
// Rows above and below when allowVert, columns left and right when allowHoriz.
void SpawnFormationRect(World&, int monsterId, const SpawnMonsterProperties&, float hp, const AtkValue&, vec3 centre,
                        const SpawnMonsterFormation&, bool allowVert, bool allowHoriz);

} // namespace Combat::CreatureHelper
