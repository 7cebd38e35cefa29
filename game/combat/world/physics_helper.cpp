/*
 * Answers range and movement queries in the xy plane; z plays no part in finding hits. The overlap
 * queries work in two stages: a layer mask narrows the search in Bodies, then the
 * CreatureProperties of each hit decide by team and state. The second stage is needed because a
 * mask can cover more than one team. Move builds on RayCast and tests only against obstacles.
 */
#include "game/combat/world/physics_helper.h"

#include "engine/ecs/transform.h"
#include "game/shell/math_helper.h"

#include <cmath>

namespace Combat {
namespace {

vec2 toVec2(vec3 v) { return {v.x, v.y}; }

} // namespace

// The result is a bit mask. Teams other than Monster and Player get both creature layers, 4 | 8 =
// 12, so callers still have to compare teams.
uint32_t PhysicsHelper::GetLayer(ETeamId team, bool hitSameTeam) {
  if (hitSameTeam) return PhysicsLayers::Creature;
  if (team == ETeamId::Monster) return PhysicsLayers::Character;
  return team == ETeamId::Player ? PhysicsLayers::Monster : PhysicsLayers::Creature;
}

uint32_t PhysicsHelper::GetTeamLayer(ETeamId team) {
  if (team == ETeamId::Monster) return PhysicsLayers::Monster;
  return team == ETeamId::Player ? PhysicsLayers::Character : PhysicsLayers::Creature;
}

// castDist counts in lengths of direction, to match Move, which steps by dir * dist: direction (3,
// 4, 0) with castDist 2 casts a ray of length 10. A direction that is nearly zero or not finite,
// or a tiny or NaN distance, counts as no hit.
bool PhysicsHelper::RayCast(World& world, uint32_t layer, vec3 pos, vec3 direction, float castDist, Hit& hit) {
  const float squaredLength = glm::dot(direction, direction);
  if (!std::isfinite(squaredLength) || squaredLength <= 0.001f || !(castDist > 0.0001f)) return false;
  return GetBodies(world).ray(layer, toVec2(pos), toVec2(direction), castDist * std::sqrt(squaredLength), hit);
}

Entity PhysicsHelper::GetNearestEnemy(World& world, Entity attacker, vec3 pos, float radius, bool hitSameTeam) {
  const CreatureProperties* self = world.get<CreatureProperties>(attacker);
  if (!self) return {};
  const ETeamId team = self->AtkValue.Team;
  Entity nearest;
  float smallestDistance = INFINITY;
  for (const Hit& hit : GetBodies(world).overlap(GetLayer(team, hitSameTeam), toVec2(pos), radius)) {
    const CreatureProperties* creature = world.get<CreatureProperties>(hit.entity);
    // Of several creatures at the same distance, the first one found is kept.
    if (!creature || creature->InDash || hit.distance >= smallestDistance) continue;
    // With hitSameTeam, teammates are valid targets, but the attacker itself is still skipped.
    if (creature->AtkValue.Team == team && (!hitSameTeam || hit.entity == attacker)) continue;
    nearest = hit.entity;
    smallestDistance = hit.distance;
  }
  return nearest;
}

FrameList<Entity> PhysicsHelper::OverlapEnemies(World& world, Entity attacker, vec3 pos, float radius, bool hitSameTeam,
                                                bool onlyAutoTargets, bool oval) {
  const CreatureProperties* self = world.get<CreatureProperties>(attacker);
  if (!self) return {};
  return OverlapEnemies(world, self->AtkValue.Team, pos, radius, hitSameTeam, onlyAutoTargets, oval);
}

FrameList<Entity> PhysicsHelper::OverlapEnemies(World& world, ETeamId team, vec3 pos, float radius, bool hitSameTeam,
                                                bool onlyAutoTargets, bool oval) {
  FrameList<Entity> enemies;
  // Also rejects NaN, and keeps the division below from dividing by 0.
  if (!(radius > 0)) return enemies;
  for (const Hit& hit : GetBodies(world).overlap(GetLayer(team, hitSameTeam), toVec2(pos), radius)) {
    // The search covers the full circle; an oval is cut out of it afterwards. With radius 4, a hit
    // point 3 to the side gives 3 / 2 = 1.5 and is dropped, while one 3 above gives 0.75 and
    // stays.
    const vec2 offset = (hit.point - toVec2(pos)) / vec2(oval ? 0.5f * radius : radius, radius);
    if (oval && glm::dot(offset, offset) > 1) continue;
    const CreatureProperties* creature = world.get<CreatureProperties>(hit.entity);
    if (!creature || creature->InDead) continue;
    if (onlyAutoTargets && (creature->DisableAutoTarget || creature->DisableAutoTarget2)) continue;
    // With hitSameTeam the list can include the attacker, which this overload doesn't know.
    if (creature->AtkValue.Team != team || hitSameTeam) enemies.push(hit.entity);
  }
  return enemies;
}

FrameList<Entity> PhysicsHelper::OverlapTeams(World& world, Entity attacker, vec3 pos, float radius) {
  FrameList<Entity> allies;
  const CreatureProperties* self = world.get<CreatureProperties>(attacker);
  if (!self || !(radius > 0)) return allies;
  const ETeamId team = self->AtkValue.Team;
  for (const Hit& hit : GetBodies(world).overlap(GetTeamLayer(team), toVec2(pos), radius)) {
    const CreatureProperties* creature = world.get<CreatureProperties>(hit.entity);
    if (creature && !creature->InDead && creature->AtkValue.Team == team) allies.push(hit.entity);
  }
  return allies;
}

// Takes the step either with the full distance or not at all; it never stops short at the wall.
vec3 PhysicsHelper::Move(World& world, vec3 pos, vec3 dir, float dist) {
  Hit wall;
  if (!RayCast(world, PhysicsLayers::Obstacle, pos, dir, dist, wall)) return pos + dir * dist;
  const float angle = MathHelper::AngleSigned(dir, -vec3(wall.normal, 0), {0, 0, -1});
  // An angle near 0 means that the creature runs straight at the wall, so there is no clear side
  // to slide to.
  if (std::abs(angle) > 5) {
    // Turns dir until it is 90 degrees from the reversed normal, that is, parallel to the wall, on
    // the side to which it already leans: an angle of 30 gives a turn of 60, and -30 gives -60.
    const vec3 along = MathHelper::RotateAngle(dir, (angle > 0 ? 90.0f : -90.0f) - angle);
    if (!RayCast(world, PhysicsLayers::Obstacle, pos, along, dist, wall)) return pos + along * dist;
  }
  // A creature wedged between two walls may pass through them.
  return RayCast(world, PhysicsLayers::Obstacle, pos, -dir, dist, wall) ? pos + dir * dist : pos;
}

} // namespace Combat
