// Positions for new monsters: random ones, rings and formations. The rest of CreatureHelper is in creature_helper.h.
#pragma once

#include "game/combat/monsters/spawn.h"

namespace Combat::CreatureHelper {

// Return a random position on the outline of an area around `position`, moved by up to randomRange / 2 along each axis.
// Horiz uses only the left and right edges, Vert only the upper and lower ones. If the map's width or height is
// limited, the area is centred on the map in that direction.
vec3 GetRandomShapePosition(World&, const SpawnArea&, vec3 position);
vec3 RandomEllipsePosition(World&, vec3 position, float width, float height, float randomRange);
vec3 RandomRectanglePosition(World&, vec3 position, float width, float height, float randomRange);
vec3 RandomHorizPosition(World&, vec3 position, float width, float height, float randomRange);
vec3 RandomVertPosition(World&, vec3 position, float width, float height, float randomRange);

int GetFormationMonsterCount(ESpawnShape, float splitInterval, float width, float height);

// Generates positions in rings around a point: 1 in the centre, then rings of 6, 12, 18 ... positions.
class RingPositions {
public:
  RingPositions(vec3 centre, float spacing) : centre_(centre), spacing_(spacing) {}
  vec3 next();

private:
  vec3 centre_;
  float spacing_;
  int ring_ = 0, indexInRing_ = 0; // ring_: current ring, 0 is the centre; indexInRing_: next position in it
};

// Returns whether there are too many monsters to create more. Protects the battle from mistakes in the tables.
bool HasTooManyMonsters(World&);

// Create the members of a formation. They exist from the end of the initialisation phase on.
void SpawnFormation(World&, int monsterId, const SpawnMonsterProperties&, float hp, const AtkValue&, vec3 centre,
                    const SpawnMonsterFormation&);
void SpawnFormationOval(World&, int monsterId, const SpawnMonsterProperties&, float hp, const AtkValue&, vec3 centre,
                        const SpawnMonsterFormation&);
// Creates rows above and below if allowVert, and columns on the left and right if allowHoriz.
void SpawnFormationRect(World&, int monsterId, const SpawnMonsterProperties&, float hp, const AtkValue&, vec3 centre,
                        const SpawnMonsterFormation&, bool allowVert, bool allowHoriz);

} // namespace Combat::CreatureHelper
