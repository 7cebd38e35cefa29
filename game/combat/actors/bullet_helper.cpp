/*
 * Works out the properties of bullets from their config and the buffs of their shooter, and
 * carries out hits and bounces. The Calc functions change nothing in the world, and those with
 * `banBuff` return the plain value if it is set. HitCreature calculates the damage and queues it
 * on the victim, then records the victim in the bullet's list of hit creatures. The explosion
 * reads that list to spare creatures already hit, and CheckBounce clears it so that they can be
 * hit again. HitCreature and CheckBounce use the bullet's components without testing them, so they
 * need a complete bullet.
 */
#include "game/combat/actors/bullet_helper.h"

#include "engine/base/maths.h"
#include "engine/ecs/transform.h"
#include "game/combat/actors/buff_helper.h"
#include "game/combat/hero/skills/skill_helper.h"
#include "game/combat/monsters/monsters.h"
#include "game/combat/world/config.h"
#include "game/combat/world/creature_helper.h"
#include "game/combat/world/damage_helper.h"
#include "game/combat/world/physics_helper.h"
#include "game/combat/world/requests.h"
#include "game/combat/world/singletons.h"
#include "game/shell/math_helper.h"

#include <cmath>

namespace Combat {
namespace {

// Adds bullets first and applies the relative change to the sum: 3 bullets with 1 added and a
// factor of 0.5 become 6. The other order would give a different count.
void addBuffToFan(BulletFan& fan, const BuffResult& sum) {
  fan.SplitCount += toInt(sum.AddValue);
  fan.SplitCount = toInt(BuffHelper::CalcFactor(static_cast<float>(fan.SplitCount), sum.AddFactor));
  fan.SplitAngle += sum.Param1;
}

// Pushes the victim away from the shooter, even if the bullet came from another side after a turn
// or bounce. If either has no transform, the flight direction is used, and if that is zero, the
// direction from the bullet to the hit point.
vec3 pushDirection(World& world, const BulletProperties& bullet, vec3 heading, vec3 bulletPos, Entity victim,
                   vec3 hitPos) {
  const LocalTransform* const from = world.get<LocalTransform>(bullet.MasterCreature);
  const LocalTransform* const to = world.get<LocalTransform>(victim);
  if (from != nullptr && to != nullptr) return MathHelper::GetForward(to->position, from->position);
  return MathHelper::IsZero(heading) ? MathHelper::GetForward(hitPos, bulletPos) : normalizeOrZero(heading);
}

// A bullet that has bounced does not push. Otherwise buffs work in one of two ways: a bullet with
// a force of 4 and a factor of 0.5 pushes with 6 and ignores AddValue, while a bullet without a
// force pushes with AddValue alone.
float pushForce(World& world, const BulletProperties& bullet) {
  if (bullet.InBounce) return 0;
  const BuffResult sum = BuffHelper::GetBuffResult(world, bullet.MasterCreature, ::BuffType::BulletHitForce);
  return bullet.HitForce == 0 ? sum.AddValue : BuffHelper::CalcFactor(bullet.HitForce, sum.AddFactor);
}

// Applies the bullet's own buff and a random one of those that the master's buffs add to bullets.
void applyHitBuffs(World& world, const BulletConfig& config, Entity master, Entity victim) {
  if (config.HitBuffId > 0)
    BuffHelper::AppendCreateBuffData(world, config.HitBuffId, victim, master, config.HitBuffTime);
  const auto addedBuffs = BuffHelper::GetBuffAppend(world, master, ::BuffType::AppendBuffToBullet, config.Id);
  // Drawing an index needs at least one entry. However many buffs are available, one hit applies
  // just one of them.
  if (!addedBuffs.empty()) {
    const uint32_t pick = world.singleton<RandomSeeds>()->index(static_cast<uint32_t>(addedBuffs.size()));
    BuffHelper::AppendCreateBuffData(world, addedBuffs[pick].Id, victim, master);
  }
  BuffHelper::CheckSummonEntitiesAppendBuff(world, master, victim);
}

// With the buff ChangeBounceType, bullets bounce toward the farthest enemy in range. Returns that enemy, or null if the
// bullet is reflected as usual.
Entity bounceTarget(World& world, Entity master, vec3 from, Entity except) {
  if (!BuffHelper::HasRow(world, master, ::BuffType::ChangeBounceType)) return {};
  Entity farthest;
  // Starts at 1 instead of 0, so enemies within one unit of the bullet are not chosen.
  float distance = 1;
  for (const Entity enemy : PhysicsHelper::OverlapEnemies(world, master, from, 15, false, true)) {
    const LocalTransform* const transform = world.get<LocalTransform>(enemy);
    // The creature that the bullet is bouncing off cannot be the next target.
    if (enemy == except || transform == nullptr) continue;
    const float length = glm::length(vec2(transform->position - from));
    if (length > distance) {
      farthest = enemy;
      distance = length;
    }
  }
  return farthest;
}

} // namespace

// A scaleFactor of 0 or less counts as 1, so callers can pass 0 for no change. The BulletScale
// buffs apply to the product of all three scales.
float BulletHelper::CalcBulletScale(World& world, Entity master, bool banBuff, float configScale, float resourceScale,
                                    float scaleFactor) {
  const float scale = configScale * resourceScale * (scaleFactor > 0 ? scaleFactor : 1);
  if (banBuff) return scale;
  return BuffHelper::CalcFactor(scale, BuffHelper::GetBuffResult(world, master, ::BuffType::BulletScale).AddFactor);
}

// Scales velocity and acceleration alike: with a factor of 0.5, a velocity of 10 and an
// acceleration of 4 become 15 and 6.
BulletSpeed BulletHelper::CalcBulletVelocity(World& world, Entity parentCreature, bool banBuff,
                                             const BulletConfig& config) {
  BulletSpeed speed{config.Velocity, config.Acceleration};
  if (banBuff) return speed;
  const auto scale = [&](float factor) {
    speed = {BuffHelper::CalcFactor(speed.Velocity, factor), BuffHelper::CalcFactor(speed.Acceleration, factor)};
  };
  scale(BuffHelper::GetBuffResult(world, parentCreature, ::BuffType::BulletSpeed).AddFactor);
  // Applied to the result of the first call, so the factors multiply: 0.5 and then 0.2 turn 10
  // into 18, not 17.
  if (config.DamageWith == EDamageWith::Summon) scale(BuffHelper::GetSummonAtkSpeedFactor(world, parentCreature));
  return speed;
}

// Returns how many bullets one shot creates and the angle parameter of the fan. Counts below 2 in
// the config mean a single bullet. Without `withSplitBuff`, the config alone decides.
BulletFan BulletHelper::CalcSplitInfo(World& world, const BulletConfig& config, const BulletCreateBuffer& request,
                                      bool withSplitBuff, Entity parentCreature) {
  BulletFan fan{config.SplitCount < 2 ? 1 : config.SplitCount, config.SplitParam};
  if (!withSplitBuff) return fan;
  if (request.Gun) addBuffToFan(fan, BuffHelper::GetBuffResult(world, parentCreature, ::BuffType::BulletSplit));
  // For a summon, the buffs of its parent count, limited to those for this kind of summon. They
  // build on the count that the first step may already have raised.
  if (const SummonParent* const parent = world.get<SummonParent>(parentCreature))
    addBuffToFan(fan, BuffHelper::GetBuffResult(world, parent->Value, ::BuffType::SummonEntitiesBulletSplit,
                                                {.checkInt = parent->SelfSummonId}));
  return fan;
}

// Returns the explosion radius, with special cases that decide whether there is area damage at
// all, because explode() searches for victims only if the radius is above 0.
float BulletHelper::CalcBulletBombRadius(World& world, float baseRadius, int bulletId, bool banBuff, Entity master,
                                         bool immediatelyBomb, Entity forceHitCreature) {
  float radius = baseRadius;
  // A forced target sets the radius to 0. A bullet that explodes at once without a radius of its
  // own gets 0.1, as it would otherwise hit nothing.
  if (world.get<LocalTransform>(forceHitCreature) != nullptr) radius = 0;
  else if (immediatelyBomb && baseRadius <= 0) radius = 0.1f;
  if (banBuff) return radius;
  const BuffResult sum =
      BuffHelper::GetBuffResult(world, master, ::BuffType::BulletExplosionRange, {.checkInt = bulletId});
  return BuffHelper::CalcFactor(radius, sum.AddFactor);
}

// Returns the rotation about the z axis that turns +y to the direction. A zero direction gives no
// rotation. For example, +x gives w = 0.707 and z = -0.707, a quarter turn clockwise.
quat BulletHelper::CalcRotation(vec3 direction) {
  const vec3 d = normalizeOrZero(direction);
  if (MathHelper::IsZero(d)) return {1, 0, 0, 0};
  // The quaternion needs half the angle from +y to d. Each half of the circle uses the half-angle formula that is
  // accurate there.
  if (d.y > 0) {
    // At least 0.707 in this half, so the division below cannot come near zero.
    const float cosHalf = std::sqrt((1 + d.y) / 2);
    return {cosHalf, 0, 0, -d.x / (2 * cosHalf)};
  }
  // The sign follows d.x so that w does not become negative. Straight down gives a sine of 1 and w
  // = 0, a half turn.
  const float sinHalf = std::sqrt((1 - d.y) / 2) * (d.x > 0 ? -1.0f : 1.0f);
  return {-d.x / (2 * sinHalf), 0, 0, sinHalf};
}

// Handles one hit, from direct contact or from an explosion. The damage is only queued here, so
// the victim's state does not yet reflect it when the buffs are applied.
void BulletHelper::HitCreature(World& world, Entity bullet, const BulletConfig& config, Entity hitCreature, vec3 hitPos,
                               bool fromExplosion) {
  const BulletProperties& properties = *world.get<BulletProperties>(bullet);
  const Entity master = properties.MasterCreature;
  // Goes to the owner, so that hits by a summon can trigger the skills of the creature it belongs
  // to. IsSummon tells the two cases apart.
  SkillHelper::DoSkillTrigger(world, CreatureHelper::OwnerOf(world, master),
                              {.Type = ESkillTrigger::BulletHitEnemy,
                               .BulletId = properties.BulletId,
                               .EntityValue = hitCreature,
                               .IntValue1 = config.ClassId,
                               .BoolValue1 = properties.IsSkillBullet,
                               .RootSkillId = properties.RootSkillId,
                               .IsSummon = world.get<SummonParent>(master) != nullptr});

  const vec3 bulletPos = world.get<LocalTransform>(bullet)->position;
  const vec3 push =
      pushDirection(world, properties, world.get<BulletRunningData>(bullet)->Direction, bulletPos, hitCreature, hitPos);
  const EDamageFrom from = properties.IsSkillBullet ? EDamageFrom::SkillBullet : EDamageFrom::Bullet;
  const DamageResult damage = DamageHelper::CalcDamage(world, hitCreature,
                                                       {.DamageType = properties.DamageType,
                                                        .From = from,
                                                        .FromParam = config.Id,
                                                        .Attacker = master,
                                                        .Calc = config.DamageCalc,
                                                        .Factor = config.DamageFactor,
                                                        .AtkValue = properties.AtkValue});
  // HitForward is only a direction, while HitForce is the same direction times the strength.
  // Victims of an explosion get no hit sound, as explode() requests one sound for the whole
  // explosion.
  world.frameEnd.append(hitCreature, DamageBuffer{.DamageFrom = from,
                                                  .FromParam = config.Id,
                                                  .Damage = damage.Damage,
                                                  .Attacker = master,
                                                  .Display = {.HitForward = push,
                                                              .HitForce = push * pushForce(world, properties),
                                                              .HitEffectId = config.HitEffectId,
                                                              .HitSoundId = fromExplosion ? 0 : config.HitSound},
                                                  .IsCrit = damage.IsCrit,
                                                  .IsSuperCrit = damage.IsSuperCrit,
                                                  .Percent = damage.Percent,
                                                  .FromSkillId = properties.FromSkillId});

  applyHitBuffs(world, config, master, hitCreature);
  // Without this entry, the bullet's explosion would hit the same creature again.
  world.get<List<BulletHitCreature>>(bullet)->push({hitCreature});
}

// Returns false only if the bullet cannot bounce at all, which leaves the decision to the caller.
// True means that the contact has been dealt with, by a bounce or by marking the bullet to
// explode.
bool BulletHelper::CheckBounce(World& world, Entity bullet, vec3 surfaceNormal, Entity hitEntity) {
  BulletProperties& properties = *world.get<BulletProperties>(bullet);
  BulletRunningData& flight = *world.get<BulletRunningData>(bullet);
  if (flight.MaxBounceCount <= 0) return false;
  // With a maximum of 2, the first two contacts bounce and the third one ends the bullet.
  if (flight.BounceCount >= flight.MaxBounceCount) {
    properties.BombFlag = true;
    return true;
  }
  flight.BounceCount += 1;

  const vec3 pos = world.get<LocalTransform>(bullet)->position;
  List<BulletHitCreature>& alreadyHit = *world.get<List<BulletHitCreature>>(bullet);
  alreadyHit.clear();
  if (const Entity target = bounceTarget(world, properties.MasterCreature, pos, hitEntity)) {
    flight.Direction = MathHelper::GetForward(world.get<LocalTransform>(target)->position, pos);
    alreadyHit.push({hitEntity}); // prevents a second hit if the way to the target leads through this creature
  } else flight.Direction = glm::reflect(flight.Direction, vec3(surfaceNormal.x, surfaceNormal.y, 0));
  // Restarts the time for Delay triggers and for the short period in which the screen edge is
  // ignored.
  flight.RunningTime = 0;
  // Gives the bullet its full range again. Without this, a bullet that bounced at its maximum
  // distance would reach the limit again in the next frame.
  world.get<BulletDirectMove>(bullet)->CurrDist = 0;
  // From now on the bullet's hits do not push their victims, see pushForce.
  properties.InBounce = true;
  // BoolValue1 is true for the last permitted bounce, because the count has already been raised.
  SkillHelper::DoSkillTrigger(world, properties.MasterCreature,
                              {.Type = ESkillTrigger::OnBulletBounce,
                               .BulletId = properties.BulletId,
                               .Pos = pos,
                               .BoolValue1 = flight.BounceCount >= flight.MaxBounceCount});
  return true;
}

// If several buffs change the effect of this bullet, the first entry wins.
int BulletHelper::GetBombEffectId(World& world, const BulletConfig& config, Entity attacker) {
  const auto changed = BuffHelper::GetBuffAppend(world, attacker, ::BuffType::ChangeBombEffect, config.Id);
  return changed.empty() ? config.BombEffectId : changed[0].Id;
}

} // namespace Combat
