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

// Places in rings round a point: one in the middle, then six more in each ring, each beginning at its top.
class RingPositions {
public:
  RingPositions(vec3 centre, float spacing) : centre_(centre), spacing_(spacing) {}
  vec3 next();

private:
  vec3 centre_;
  float spacing_;
  int ring_ = 0, slot_ = 0;
};

// No more monsters come while there are far too many, whatever the tables ask for.
bool HasTooManyMonsters(World&);

// The members are made at once in the list that ends the initialisation phase.
void SpawnFormation(World&, int monsterId, const SpawnMonsterProperties&, float hp, const AtkValue&, vec3 centre,
                    const SpawnMonsterFormation&);
void SpawnFormationOval(World&, int monsterId, const SpawnMonsterProperties&, float hp, const AtkValue&, vec3 centre,
                        const SpawnMonsterFormation&);
// Rows above and below when allowVert, columns left and right when allowHoriz.
void SpawnFormationRect(World&, int monsterId, const SpawnMonsterProperties&, float hp, const AtkValue&, vec3 centre,
                        const SpawnMonsterFormation&, bool allowVert, bool allowHoriz);

} // namespace Combat::CreatureHelper
