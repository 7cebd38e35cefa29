// Move mode KeepDist: walks up to a circle around the target, then along it.
#include "game/combat/monsters/movement.h"
#include "game/combat/monsters/systems.h"
#include "game/combat/world/physics_helper.h"
#include "game/shell/math_helper.h"

namespace Combat {
namespace {

// Parameters of the move mode.
struct KeepDist {
  float Speed = 0, Distance = 0;
  FIELDS(KeepDist, Speed, Distance)
};
void begin(const MoveInit& monster, const KeepDist& params) {
  monster.speed = params.Speed;
  // The configured Distance becomes StopDist, the radius of the circle.
  monster.put(MonsterKeepDistMove{.CanTurn = monster.canTurn, .Speed = params.Speed, .StopDist = params.Distance});
}

constexpr float kWallCheckDistance = 0.2f; // distance at which a wall ahead stops the monster
// A step rarely ends exactly on the goal, so being this near counts as arrived.
constexpr float kArrivalDistance = 0.1f;

bool isWallAhead(const MoveContext& monster, vec3 direction) {
  Hit hit;
  return PhysicsHelper::RayCast(monster.world, PhysicsLayers::Obstacle, monster.position, direction, kWallCheckDistance,
                                hit);
}

// Moves the centre of the circle to the target. Called when the monster is too near to the target or too far away.
void recentreCircle(MonsterKeepDistMove& mode, vec3 target, vec3 toTarget) {
  // The angle points from the target to the monster, so the monster joins the circle on its own
  // side.
  mode.AroundAngle = MathHelper::Forward2Angle(-toTarget);
  mode.CenterPos = target;
  // Makes walk head for the circle before going along it.
  mode.ToCenter = true;
}

void goToward(MoveContext& monster, vec3 direction, float step) {
  monster.moveTo(monster.position + direction * step);
  monster.face(monster.position + 3.0f * direction);
}

void walkAlongCircle(MoveContext& monster, MonsterKeepDistMove& mode, float step, vec3 toTarget) {
  // Kept in a local until the wall check has passed, so a blocked monster does not lose its place
  // on the circle.
  const float angle = mode.AroundAngle + MathHelper::SpeedToCircleAngle(step, 1, mode.StopDist);
  // Uses the stored centre, not the target's present position, so small moves of the target do not
  // shift the circle.
  const vec3 goal = mode.CenterPos + MathHelper::GetCirclePos(angle, mode.StopDist);
  if (isWallAhead(monster, normalizeOrZero(goal - monster.position))) return monster.standStill();
  mode.AroundAngle = angle;
  monster.moveTo(goal);
  monster.face(goal + 3.0f * toTarget);
}

void walk(MoveContext& monster, MonsterKeepDistMove& mode) {
  if (!monster.target.HasTarget || monster.isRooted() || monster.isAttacking()) return monster.standStill();
  const float step = monster.speed(mode.Speed) * monster.dt;
  const vec3 target = monster.target.Pos, offset = target - monster.position;
  // Closer than about 0.03 units there is no usable direction, and the division below could be by
  // zero.
  if (glm::dot(offset, offset) < 0.001f) return;
  const float distance = glm::length(offset);
  const vec3 toTarget = offset / distance;

  // With StopDist 5, the monster approaches beyond 5.5, backs away below 4.5 and uses the circle
  // in between. The band keeps it from switching back and forth at the exact radius.
  if (distance > 1.1f * mode.StopDist) {
    recentreCircle(mode, target, toTarget);
    return goToward(monster, toTarget, step);
  }
  if (distance < 0.9f * mode.StopDist) {
    // Checked before recentring, so a monster with its back to a wall keeps its old circle.
    if (isWallAhead(monster, -toTarget)) return monster.standStill();
    recentreCircle(mode, target, toTarget);
    return goToward(monster, -toTarget, step);
  }
  // ToCenter is still set after an approach or retreat; the monster then first walks to its point
  // on the circle.
  if (!mode.ToCenter) return walkAlongCircle(monster, mode, step, toTarget);
  const vec3 goal = mode.CenterPos + MathHelper::GetCirclePos(mode.AroundAngle, mode.StopDist);
  const vec3 direction = normalizeOrZero(goal - monster.position);
  if (isWallAhead(monster, direction)) return monster.standStill();
  goToward(monster, direction, step);
  // From the next frame on, the monster follows the circle until it leaves the band again.
  if (glm::distance(monster.position, goal) < kArrivalDistance) mode.ToCenter = false;
}

MOVE(KeepDist, MonsterMoveKeepDistSystem::run)

} // namespace

void MonsterMoveKeepDistSystem::run(World& world) { moveMonsters<MonsterKeepDistMove>(world, walk); }

} // namespace Combat
