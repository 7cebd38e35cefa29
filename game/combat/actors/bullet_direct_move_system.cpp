// Moves bullets: straight, turning or homing, with bounces off the screen edge. Removes bullets whose shooter no longer
// exists.
#include "engine/base/maths.h"
#include "engine/ecs/transform.h"
#include "game/combat/actors/buff_helper.h"
#include "game/combat/actors/bullet_helper.h"
#include "game/combat/actors/systems.h"
#include "game/combat/hero/skills/skill_helper.h"
#include "game/combat/world/battle.h"
#include "game/shell/math_helper.h"

#include <algorithm>
#include <cmath>

namespace Combat {
namespace {

// Circle around the hero in which buffs change the speed of monsters' bullets.
struct SlowZone {
  float Factor = 0; // relative change of the speed, 0: no zone
  vec2 Centre{0};
  float Radius = 0;

  float apply(float speed, vec3 position) const {
    const vec2 away = vec2(position) - Centre;
    if (glm::dot(away, away) > Radius * Radius) return speed;
    return speed > 0 ? BuffHelper::CalcFactor(speed, Factor) : -BuffHelper::CalcFactor(-speed, Factor);
  }
};

SlowZone findSlowZone(World& world) {
  const Entity hero = LocalPlayer(world);
  const BuffResult sum = BuffHelper::GetBuffResult(world, hero, ::BuffType::ViewRangeMonsterBulletSpeed);
  const PlayerProperties* const player = world.get<PlayerProperties>(hero);
  const LocalTransform* const transform = world.get<LocalTransform>(hero);
  if (!sum.HasMatch || player == nullptr || transform == nullptr) return {};
  return {sum.AddFactor, vec2(transform->position), player->ViewRange};
}

void explode(World& world, Entity bullet, BulletProperties& bulletProps) {
  world.setEnabled<BulletDirectMove>(bullet, false);
  bulletProps.BombFlag = true;
}

// Called when a bullet has reached its maximum distance. Bounces in a random direction if bounces are left, else
// explodes.
void bounceOrExplode(World& world, Entity bullet, BulletProperties& properties, const BulletRunningData& flight) {
  const float turn = world.singleton<RandomSeeds>()->unit() * 180 - 90;
  const vec3 heading = MathHelper::RotateAngle(flight.Direction, turn);
  if (!BulletHelper::CheckBounce(world, bullet, -heading, Entity{})) explode(world, bullet, properties);
}

// Turns the bullet. Returns false if it has reached its target and should explode.
bool turn(World& world, BulletDirectMove& move, BulletRunningData& flight, vec3 position, float dt) {
  const LocalTransform* const goal = world.get<LocalTransform>(move.HeadingToTarget);
  const CreatureProperties* const target = world.get<CreatureProperties>(move.HeadingToTarget);
  if (goal == nullptr || target == nullptr) {
    if (move.Clockwise != 0)
      flight.Direction = MathHelper::RotateAngle(
          flight.Direction, dt * move.TurnSpeed * static_cast<float>(move.Clockwise) * -kToDegrees);
    return true;
  }
  if (target->InDead) return true;

  // A factor of 1 turns the bullet exactly to its target. In long frames a larger factor would overshoot more and more.
  const vec3 toTarget = MathHelper::GetForward(goal->position, position);
  flight.Direction += (toTarget - flight.Direction) * std::min(dt * move.TurnSpeed, 1.0f);
  if (glm::length(vec2(goal->position - position)) >= 0.5f) return true;
  if (move.HeadingOverBomb) return false;
  move.HeadingToTarget = {};
  return true;
}

void bounceOffScreen(World& world, Entity bullet, BulletProperties& properties, BulletRunningData& flight,
                     BulletDirectMove& move, vec3 position, vec4 screen) {
  vec3 normal;
  if (flight.RunningTime <= 0.2f || !MathHelper::CheckOutScreen(position, 0, screen, normal)) return;
  const float allowed =
      BuffHelper::GetBuffResult(world, properties.MasterCreature, ::BuffType::BulletScreenBounce).AddValue;
  if (allowed <= 0 || static_cast<float>(flight.OutScreenBounceCount) >= allowed) return;

  flight.Direction = glm::reflect(flight.Direction, normal);
  flight.OutScreenBounceCount += 1;
  flight.RunningTime = 0;
  move.CurrDist = 0;
  properties.InBounce = true;
  world.get<List<BulletHitCreature>>(bullet)->clear();
  SkillHelper::DoSkillTrigger(
      world, properties.MasterCreature,
      {.Type = ESkillTrigger::OnBulletBounce, .BulletId = properties.BulletId, .Pos = position});
}

} // namespace

void BulletCheckMasterSystem::run(World& world) {
  world.each<BulletProperties>([&](Entity bullet, const BulletProperties& properties) {
    if (!properties.DontCheckMaster && world.get<LocalTransform>(properties.MasterCreature) == nullptr)
      RequestDestroy(world, bullet);
  });
}

void BulletDirectMoveSystem::run(World& world) {
  const float dt = FrameDelta(world);
  const bool monstersFrozen = world.singleton<GlobalMonsterPause>()->InMonsterPause;
  const vec4 screen = world.singleton<GlobalData>()->ScreenBound;
  const SlowZone zone = findSlowZone(world);

  world.each<BulletDirectMove, BulletProperties, BulletRunningData, LocalTransform>(
      [&](Entity bullet, BulletDirectMove& move, BulletProperties& properties, BulletRunningData& flight,
          LocalTransform& transform) {
        if (properties.BombFlag || (monstersFrozen && properties.AtkValue.Team == ETeamId::Monster)) return;
        // The distance of bullets that fly backwards is negative.
        if (std::abs(move.CurrDist) >= move.MaxDist) return bounceOrExplode(world, bullet, properties, flight);

        flight.RunningTime += dt;
        float speed = move.Velocity;
        if (zone.Factor != 0 && world.isEnabled<MonsterBulletTag>(bullet))
          speed = zone.apply(speed, transform.position);
        move.Velocity += dt * move.Acceleration;
        const vec3 step = flight.Direction * (dt * speed); // uses the direction before this frame's turn
        move.CurrDist += dt * speed;

        if (!turn(world, move, flight, transform.position, dt)) return explode(world, bullet, properties);
        if (!move.BanTurn) transform.rotation = BulletHelper::CalcRotation(flight.Direction);
        transform.position += step;
        if (properties.Gun) bounceOffScreen(world, bullet, properties, flight, move, transform.position, screen);
      });
}

} // namespace Combat
