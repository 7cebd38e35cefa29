// Behaviours of bullets: each one waits for its trigger and acts one frame later.
#include "engine/base/log_context.h"
#include "engine/base/maths.h"
#include "engine/ecs/transform.h"
#include "game/combat/actors/bullets.h"
#include "game/combat/actors/systems.h"
#include "game/combat/world/battle.h"
#include "game/combat/world/cache_helper.h"
#include "game/combat/world/physics_helper.h"
#include "game/combat/world/requests.h"
#include "game/shell/math_helper.h"

namespace Combat {
namespace {

// The components of a flying bullet that behaviours read and change.
struct BulletInFlight {
  Entity bullet;
  const LocalTransform& transform;
  BulletDirectMove& move;
  BulletRunningData& running;
  BulletProperties& properties;
};

// Returns whether the behaviour's trigger fires. OnHitFence sets `forward` to the direction after bouncing off the
// wall.
bool fires(World& world, const BulletBehaviourConfig& behaviour, const BulletInFlight& flight, vec3& forward) {
  switch (behaviour.TriggerAction) {
  // Bounces set RunningTime back to 0, so the delay counts from the last bounce. With a delay of
  // 2, a bullet that bounces after 1.5 seconds fires 2 seconds after that bounce.
  case EBulletBehaviourTrigger::Delay: return flight.running.RunningTime >= behaviour.TriggerParam1;
  // Compares the bullet's own velocity. The slow zone around the hero does not change this field,
  // so a bullet slowed by it does not fire early.
  case EBulletBehaviourTrigger::OnVelocityLess: return flight.move.Velocity < behaviour.TriggerParam1;
  case EBulletBehaviourTrigger::OnReload:
    // With a parameter of 1, a bullet that is still moving forward ignores the reload for now. The
    // tag stays enabled, so the behaviour can still fire once the velocity has dropped to 0 or
    // below.
    return world.isEnabled<BulletReloadTag>(flight.bullet) &&
           !(toInt(behaviour.TriggerParam1) == 1 && flight.move.Velocity > 0);
  case EBulletBehaviourTrigger::OnHitFence: {
    Hit wall;
    const vec3 direction = flight.running.Direction;
    // Looks only 0.2 units ahead along the flight direction, so the trigger fires just before the
    // bullet touches the wall.
    if (!PhysicsHelper::RayCast(world, PhysicsLayers::Obstacle, flight.transform.position, direction, 0.2f, wall))
      return false;
    forward = glm::reflect(direction, vec3(wall.normal, 0));
    return true;
  }
  case EBulletBehaviourTrigger::None:
  case EBulletBehaviourTrigger::OnHeadingOver: break;
  }
  return false;
}

// Returns the enemy with the smallest distance in the xy plane, or a null entity if there is none
// in the radius. The shooter itself, creatures in a dash and entities without a transform are
// passed over. Of two equally near enemies, the first one found is kept.
Entity nearestLivingEnemy(World& world, const BulletInFlight& flight, float radius, bool hitSameTeam) {
  const Entity master = flight.properties.MasterCreature;
  Entity nearest;
  float distanceSquared = 0;
  for (const Entity enemy :
       PhysicsHelper::OverlapEnemies(world, master, flight.transform.position, radius, hitSameTeam)) {
    const LocalTransform* const transform = world.get<LocalTransform>(enemy);
    if (enemy == master || transform == nullptr || world.get<CreatureProperties>(enemy)->InDash) continue;
    const vec2 offset(transform->position - flight.transform.position);
    // Until a first enemy is found, distanceSquared is 0 and would reject every candidate, hence
    // the check of `nearest`.
    if (nearest && glm::dot(offset, offset) >= distanceSquared) continue;
    nearest = enemy;
    distanceSquared = glm::dot(offset, offset);
  }
  return nearest;
}

// Turns the bullet to the hero at once and makes it home in on him from then on. A speed of 0 or
// less keeps the current velocity. The new speed applies even if the hero has no transform, but
// then direction and target stay as they were.
void headToPlayer(World& world, const BulletInFlight& flight, float speed, float turnSpeed, bool explodeThere) {
  if (speed > 0) flight.move.Velocity = speed;
  const Entity hero = LocalPlayer(world);
  const LocalTransform* const goal = world.get<LocalTransform>(hero);
  if (goal == nullptr) return;
  flight.running.Direction = MathHelper::GetForward(goal->position, flight.transform.position);
  flight.move.HeadingToTarget = hero;
  // Read by the movement system when the bullet is less than 0.5 units from its target: true makes
  // it explode there, false lets it fly on without a target.
  flight.move.HeadingOverBomb = explodeThere;
  flight.move.TurnSpeed = turnSpeed > 0 ? turnSpeed : 50;
}

// Carries out one action. The meaning of the three parameters depends on the action. `forward` is
// zero unless the trigger was OnHitFence.
void act(World& world, const BulletInFlight& flight, EBulletBehaviourAction action, double param1, double param2,
         double param3, vec3 forward) {
  const float p1 = static_cast<float>(param1), p2 = static_cast<float>(param2), p3 = static_cast<float>(param3);
  switch (action) {
  case EBulletBehaviourAction::None: break;
  case EBulletBehaviourAction::SetVelocity:
    flight.move.Velocity = p1;
    // Replaces the old acceleration as well, so a second parameter of 0 makes the bullet keep the
    // new velocity.
    flight.move.Acceleration = p2;
    break;
  case EBulletBehaviourAction::SetClockWise:
    flight.move.Clockwise = toInt(param1);
    // For circling, the turn speed is in radians per second: 2 turns the bullet by about 115
    // degrees a second. The movement system circles only while the bullet has no valid target to
    // home in on.
    flight.move.TurnSpeed = p2;
    break;
  case EBulletBehaviourAction::AimPlayer:
    // Aims once, at the hero's present position. Unlike HeadingToPlayer, this sets no target, so
    // the bullet does not follow him.
    if (const LocalTransform* const hero = world.get<LocalTransform>(LocalPlayer(world)))
      flight.running.Direction = MathHelper::GetForward(hero->position, flight.transform.position);
    break;
  case EBulletBehaviourAction::SetPenetratingCount: flight.running.MaxPenetratingCount = toInt(param1); break;
  // Only sets the flag. BulletBombSystem deals the damage and destroys the bullet.
  case EBulletBehaviourAction::Explosion: flight.properties.BombFlag = true; break;
  case EBulletBehaviourAction::HeadingToNearEnemy: {
    const BulletConfig* const config = CacheHelper::GetBulletConfig(world, flight.properties.BulletId);
    // The first parameter is the search radius, the second the turn speed. If no enemy is in
    // range, the bullet flies on unchanged. The config exists, because run() skips bullets without
    // one.
    if (const Entity enemy = nearestLivingEnemy(world, flight, p1, config->HitSameTeam)) {
      flight.move.HeadingToTarget = enemy;
      flight.move.TurnSpeed = p2;
    }
    break;
  }
  case EBulletBehaviourAction::HeadingToPlayer: headToPlayer(world, flight, p1, p2, toInt(param3) == 1); break;
  case EBulletBehaviourAction::SetBanHit: flight.properties.BanHit = toInt(param1) == 1; break;
  case EBulletBehaviourAction::LocalRotate:
    // A bullet that already rotates keeps its rotation.
    if (world.get<EntityRotateAnimation>(flight.bullet) == nullptr)
      world.frameEnd.put(flight.bullet, EntityRotateAnimation{{p1, p2, p3}});
    break;
  case EBulletBehaviourAction::WarningCircle:
    // The scale is the diameter of the explosion plus a margin of 0.3: a radius of 1.5 gives 3.3.
    Request(world, EffectCreateBuffer{.ResourceId = int(EResourceId::WarningCircle),
                                      .Pos = flight.transform.position,
                                      .DelayDestroy = p1,
                                      .Scale = flight.properties.BombRadius * 2 + 0.3f,
                                      .Link = flight.bullet});
    break;
  case EBulletBehaviourAction::Bounce:
    // Has an effect only after OnHitFence, the one trigger that supplies a direction.
    if (!MathHelper::IsZero(forward)) flight.running.Direction = forward;
    break;
  }
}

} // namespace

void BulletBehaviourTriggerSystem::run(World& world) {
  world.each<List<BulletBehavioursTrigger>, BulletDirectMove, BulletRunningData, BulletProperties, LocalTransform>(
      [&](Entity bullet, List<BulletBehavioursTrigger>& armed, BulletDirectMove& move, BulletRunningData& running,
          BulletProperties& properties, const LocalTransform& transform) {
        if (properties.BombFlag) return;
        const BulletInFlight flight{bullet, transform, move, running, properties};
        bool reloadSeen = false;
        // Runs backwards, because removeAt would otherwise make the loop skip an entry.
        for (std::size_t i = armed.size(); i-- > 0;) {
          const BulletBehaviourConfig* const behaviour = CacheHelper::GetBulletBehaviourConfig(world, armed[i].Id);
          vec3 forward(0);
          // An id without a config row is removed from the list without any action.
          if (behaviour != nullptr) {
            if (!fires(world, *behaviour, flight, forward)) continue;
            world.frameEnd.append(bullet, BulletBehaviourAction{behaviour->Id, forward});
            if (behaviour->TriggerAction == EBulletBehaviourTrigger::OnHitFence)
              continue; // the behaviour keeps waiting for the next wall
            reloadSeen |= behaviour->TriggerAction == EBulletBehaviourTrigger::OnReload;
          }
          armed.removeAt(i);
        }
        // Cleared after the loop, so that all behaviours of the bullet that wait for a reload see
        // the same one. If none of them fired, the tag stays.
        if (reloadSeen) world.setEnabled<BulletReloadTag>(bullet, false);
        if (armed.empty()) world.setEnabled<List<BulletBehavioursTrigger>>(bullet, false);
      });
}

void BulletBehaviourActionSystem::run(World& world) {
  world.each<List<BulletBehaviourAction>, BulletDirectMove, BulletRunningData, BulletProperties, LocalTransform>(
      [&](Entity bullet, List<BulletBehaviourAction>& queued, BulletDirectMove& move, BulletRunningData& running,
          BulletProperties& properties, const LocalTransform& transform) {
        // The config check also protects act(), which uses the config without testing it.
        if (properties.BombFlag || CacheHelper::GetBulletConfig(world, properties.BulletId) == nullptr) return;
        const BulletInFlight flight{bullet, transform, move, running, properties};
        // The trigger system queued the entries from last to first, so running backwards restores
        // the armed order. If A and B are armed and fire together, the queue holds B, A, and A
        // acts before B. If both set the velocity, B wins.
        for (std::size_t i = queued.size(); i-- > 0;) {
          const BulletBehaviourConfig* const behaviour = CacheHelper::GetBulletBehaviourConfig(world, queued[i].Id);
          if (behaviour == nullptr) continue;
          const LogContext source("BulletBehaviour", behaviour->Id);
          act(world, flight, behaviour->Action, behaviour->Param1, behaviour->Param2, behaviour->Param3,
              queued[i].Forward);
          // The second action sees the changes of the first and overrides them where both set the
          // same field.
          act(world, flight, behaviour->Action2, behaviour->Param2_1, behaviour->Param2_2, behaviour->Param2_3,
              queued[i].Forward);
        }
        queued.clear();
        world.setEnabled<List<BulletBehaviourAction>>(bullet, false);
      });
}

} // namespace Combat
