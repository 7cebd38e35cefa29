// Queries of the collision world by team: ray casts, the nearest enemy, all creatures in range.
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

// The collision world of the battle. A singleton, on the same entity as FrameTime.
struct CollisionWorld {
  std::unique_ptr<engine::Bodies> Bodies;
};

namespace PhysicsHelper {

inline Bodies& GetBodies(World& world) { return *world.singleton<CollisionWorld>()->Bodies; }

// GetLayer returns the layers that a team's attacks can hit. GetTeamLayer returns the layer of the team's members.
uint32_t GetLayer(ETeamId team, bool hitSameTeam);
uint32_t GetTeamLayer(ETeamId team);

bool RayCast(World& world, uint32_t layer, vec3 pos, vec3 direction, float castDist, Hit& hit);
// Returns a null entity if no enemy is in range. Ignores dashing creatures, but not dead ones.
Entity GetNearestEnemy(World& world, Entity attacker, vec3 pos, float radius, bool hitSameTeam = false);
// Returns the living enemies in range. `onlyAutoTargets` leaves out those excluded from automatic aiming. With `oval`,
// the range is an upright ellipse, half as wide as high.
FrameList<Entity> OverlapEnemies(World& world, Entity attacker, vec3 pos, float radius, bool hitSameTeam = false,
                                 bool onlyAutoTargets = false, bool oval = false);
// Takes the team instead of the attacker, because the two can differ: a reflected bullet has changed teams.
FrameList<Entity> OverlapEnemies(World& world, ETeamId team, vec3 pos, float radius, bool hitSameTeam = false,
                                 bool onlyAutoTargets = false, bool oval = false);
// Returns the living creatures of the attacker's team in range, including the attacker.
FrameList<Entity> OverlapTeams(World& world, Entity attacker, vec3 pos, float radius);
// Returns where a move ends. If an obstacle is in the way, the creature slides along it.
vec3 Move(World& world, vec3 pos, vec3 dir, float dist);

} // namespace PhysicsHelper
} // namespace Combat
