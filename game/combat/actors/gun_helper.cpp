/*
 * Turns the base values of a gun and the buffs of its master into a fire rate, a reload time and a
 * charge time, and carries out single shots. Buffs act on rates, so times are inverted first and
 * inverted back afterwards. ShootBullet() takes the bullets from the clip, runs the skill triggers
 * and then requests the bullet, its effects and its sound. It does not look at the wait between
 * shots or at a running reload; the fire systems do that before they call it.
 */
#include "game/combat/actors/gun_helper.h"

#include "game/combat/actors/buff_helper.h"
#include "game/combat/actors/loop_effect.h"
#include "game/combat/hero/skills/skill_helper.h"
#include "game/combat/world/battle.h"
#include "game/combat/world/cache_helper.h"
#include "game/combat/world/creature_helper.h"
#include "game/combat/world/requests.h"
#include "game/shell/math_helper.h"

namespace Combat {
namespace {

// Returns the sum of the master's modifiers of one type. During a monster pause, adds those of the type `whileFrozen`.
float factorOf(World& world, Entity master, ::BuffType type, ::BuffType whileFrozen, const BuffFilter& filter) {
  float factor = BuffHelper::GetBuffResult(world, master, type, filter).AddFactor;
  if (world.singleton<GlobalMonsterPause>()->InMonsterPause)
    factor += BuffHelper::GetBuffResult(world, master, whileFrozen, filter).AddFactor;
  // Both sums are added up before the caller applies them, so the pause modifiers join the normal
  // ones in one factor instead of being multiplied on top.
  return factor;
}

// Standing and moving have separate buffs. AddFactor serves as the probability: with 0.25 the shot
// is free if the number drawn is below 0.25. Without such a buff no random number is drawn.
bool isFreeShot(World& world, Entity master, bool inMove) {
  const auto type = inMove ? ::BuffType::MoveShootNoBulletCost : ::BuffType::StandShootNoBulletCost;
  const float chance = BuffHelper::GetBuffResult(world, master, type).AddFactor;
  return chance > 0 && world.singleton<RandomSeeds>()->unit() < chance;
}

// The angle is the full width of the spread: 10 turns the direction by a value between -5 and 5
// degrees.
vec3 scattered(World& world, vec3 direction, float angle) {
  if (angle <= 0) return direction;
  return MathHelper::RotateAngle(direction, world.singleton<RandomSeeds>()->range(-angle / 2, angle / 2));
}

} // namespace

const GunProperties* GunHelper::GetGun(World& world, Entity creature) {
  const CreatureProperties* const properties = world.get<CreatureProperties>(creature);
  return properties != nullptr ? world.get<GunProperties>(properties->EquipGun) : nullptr;
}

float GunHelper::CalcFireRate(World& world, float baseRate, Entity master) {
  float rate = baseRate;
  // The move state goes into the filter, so the ShootRate modifiers can depend on whether the
  // master moves. If the master has no CreatureProperties, this step is skipped and the summon
  // factor below still applies.
  if (const CreatureProperties* const creature = world.get<CreatureProperties>(master))
    rate = BuffHelper::CalcFactor(rate, factorOf(world, master, ::BuffType::ShootRate, ::BuffType::ShootRate_TheWorld,
                                                 {.checkInt = CreatureHelper::GetMoveStateCode(creature->InMove)}));
  return BuffHelper::CalcFactor(rate, BuffHelper::GetSummonAtkSpeedFactor(world, master));
}

float GunHelper::CalcReloadTime(World& world, const GunConfig& config, const GunProperties& gun, Entity master) {
  const BuffResult forced = BuffHelper::GetBuffResult(world, master, ::BuffType::ForceReloadTime);
  // A forced time replaces the whole calculation; neither speed buffs nor the added ReloadTime
  // change it.
  if (forced.HasMatch) return forced.Param1;

  const CreatureProperties* const creature = world.get<CreatureProperties>(master);
  const BuffFilter filter{.hasBool = creature != nullptr && creature->Shield.Value > 0,
                          .maxLimitCheck = static_cast<float>(gun.MaxClip)};
  // ReloadRate is a time in seconds, so it is inverted for the speed buffs. For example, 2 seconds
  // give a speed of 0.5; if the buffs raise it to 0.8, the reload takes 1 / 0.8 = 1.25 seconds.
  float speed = 1 / config.ReloadRate;
  speed = BuffHelper::CalcFactor(
      speed, factorOf(world, master, ::BuffType::ReloadSpeed, ::BuffType::ReloadSpeed_TheWorld, filter));
  speed = BuffHelper::CalcFactor(speed, BuffHelper::GetSummonAtkSpeedFactor(world, master));
  // ReloadTime is added in seconds after the inversion, so the speed buffs do not scale it.
  return 1 / speed + BuffHelper::GetBuffResult(world, master, ::BuffType::ReloadTime).AddFactor;
}

// The gun must have GunProperties and its master CreatureProperties, since both are dereferenced
// without a check. The order matters: the cost is settled first, then the clip, then the triggers,
// and the bullet is requested when all its values are final.
void GunHelper::ShootBullet(World& world, Entity gun, const GunConfig& config, int bulletId, int cost, vec3 shootPos) {
  GunProperties& properties = *world.get<GunProperties>(gun);
  const Entity master = properties.Master;
  const CreatureProperties& shooter = *world.get<CreatureProperties>(master);
  if (isFreeShot(world, master, shooter.InMove)) cost = 0;
  if (properties.CurrClip < cost) return;
  properties.CurrClip -= cost;
  if (properties.CurrClip <= 0) SkillHelper::DoSkillTrigger(world, master, {.Type = ESkillTrigger::OnShootLastBullet});

  // Drawn once, so the skill trigger and the bullet share the same scattered direction.
  const vec3 direction = scattered(world, properties.ShootDirection, config.ScatteringAngle);
  SkillHelper::DoSkillTrigger(
      world, master,
      {.Type = ESkillTrigger::OnShootBulletCount, .Pos = shootPos + 3.0f * direction, .IntValue1 = cost});

  BulletCreateBuffer bullet{.BulletId = bulletId,
                            .Gun = gun,
                            .ShootPos = shootPos,
                            .Direction = direction,
                            .ParentCreature = master,
                            .AtkValue = properties.AtkValue,
                            .DamageType =
                                shooter.Type == ECreatureType::Summon ? EDamageType::None : EDamageType::Bullet,
                            .ScaleFactor = 1};
  const float firstBlood = BuffHelper::GetBuffResult(world, master, ::BuffType::FirstBlood).AddFactor;
  // Matches a clip that is one bullet below full after the cost was taken. Adding 1 gives the full
  // clip again, so the damage grows with its size: MaxClip 30 and a factor of 0.5 multiply Atk by
  // 30 * 0.5 = 15.
  if (properties.CurrClip == properties.MaxClip - 1 && firstBlood > 0) {
    bullet.AtkValue.Atk *= static_cast<float>(properties.CurrClip + 1) * firstBlood;
    bullet.ScaleFactor = 1.5f;
    bullet.ExtraPenetrationCount = 99;
  }
  // Bullets that bounce off the screen edge need more range.
  if (BuffHelper::GetBuffResult(world, master, ::BuffType::BulletScreenBounce).AddValue > 0) bullet.DistanceFactor = 2;
  Request(world, bullet);

  // Guns with MuzzleLoop are left out because startLoops() already keeps their flame burning.
  if (config.MuzzleResourceId > 0 && !properties.MuzzleLoop && !world.singleton<SettingData>()->LowEffect)
    Request(world, EffectCreateBuffer{.ResourceId = config.MuzzleResourceId, .Parent = gun});
  if (const int sound = CacheHelper::RandomInt(world, config.ShootSound); sound > 0)
    Request(world, PlaySoundBuffer{.SoundId = sound});
  if (config.CameraShake != ECameraShake::None)
    world.frameEnd.put(GlobalEntity(world), PlayCameraShakeTag{config.CameraShake, shootPos});
  world.frameEnd.append(master, HybridEvent{EHybridEvent::Shoot, config.ShootModelBack});
}

void GunHelper::StartCharge(World& world, Entity gun, GunChargeMode& charge) {
  const Entity master = world.get<GunProperties>(gun)->Master;
  // The charge time is treated as a fire rate, so the same buffs shorten it: 2 seconds become a
  // rate of 0.5, and if buffs raise that to 1, the charge takes 1 second. A time of 0 or less
  // cannot be inverted and gives 0.1 seconds.
  charge.ChargeMaxTime = charge.OriginNeedTime > 0 ? 1 / CalcFireRate(world, 1 / charge.OriginNeedTime, master) : 0.1f;
  charge.ChargeTimer = 0;
  // Overwrites the old id without ending its effect; the caller must have called LoopEffect::End()
  // before.
  charge.EffectUniqueId = LoopEffect::Start(world, gun, charge.EffectId);
}

} // namespace Combat
