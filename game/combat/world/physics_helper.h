// Who can be hit where: the collision world with the game's layers and sides.
#pragma once

#include "engine/base/frame_memory.h"
#include "engine/physics/bodies.h"
#include "game/combat/world/creature.h"

namespace Combat {

namespace PhysicsLayers {
inline constexpr uint32_t Monster = 4;
inline constexpr uint32_t Character = 8;
inline constexpr uint32_t Creature = Monster | Character;
inline constexpr uint32_t Obstacle = 16;
} // namespace PhysicsLayers

// Lives beside the length of the frame.
struct CollisionWorld {
  std::unique_ptr<engine::Bodies> Bodies;
};

namespace PhysicsHelper {

inline Bodies& GetBodies(World& world) { return *world.singleton<CollisionWorld>()->Bodies; }

// Whom a side may hit, and who belongs to it.
uint32_t GetLayer(ETeamId team, bool hitSameTeam);
uint32_t GetTeamLayer(ETeamId team);

bool RayCast(World& world, uint32_t layer, vec3 pos, vec3 direction, float castDist, Hit& hit);
// None when nobody is in range. Dashing creatures do not count, dead ones do.
Entity GetNearestEnemy(World& world, Entity attacker, vec3 pos, float radius, bool hitSameTeam = false);
// With `oval` the area is an upright ellipse, half as wide as high.
FrameList<Entity> OverlapEnemies(World& world, Entity attacker, vec3 pos, float radius, bool hitSameTeam = false,
                                 bool banDisableAutoTarget = false, bool oval = false);
// The same for what fights on another side than its master: a bullet that was thrown back.
FrameList<Entity> OverlapEnemies(World& world, ETeamId team, vec3 pos, float radius, bool hitSameTeam = false,
                                 bool banDisableAutoTarget = false, bool oval = false);
// The attacker's own side, himself included.
FrameList<Entity> OverlapTeams(World& world, Entity attacker, vec3 pos, float radius);
// Where a step ends that slides along obstacles.
vec3 Move(World& world, vec3 pos, vec3 dir, float dist);

} // namespace PhysicsHelper
} // namespace Combat
