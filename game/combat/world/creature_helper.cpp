/*
 * Works out how fast creatures move, which way they face and what their movement sets off, using
 * component data and buffs. The two speed functions take a base speed through one factor after
 * another and return the result without storing it. Turning, walked distance and wind instead
 * change the creature or position they are given. Their timer and distance counter live in
 * CreatureProperties and carry over from one call to the next.
 */
#include "game/combat/world/creature_helper.h"

#include "engine/ecs/transform.h"
#include "game/combat/actors/buff_helper.h"
#include "game/combat/actors/guns.h"
#include "game/combat/hero/skills/skill_helper.h"
#include "game/combat/monsters/monsters.h"
#include "game/combat/world/battle.h"
#include "game/combat/world/cache_helper.h"
#include "game/shell/math_helper.h"

#include <algorithm>

namespace Combat {
namespace {

constexpr float kMaxCountedStep =
    20; // longest distance that counts as walked in one frame; a longer move is a teleport

// Returns the factor from the creature's buffs. Some of them apply only while it has a shield.
float moveSpeedFactor(World& world, Entity entity, const CreatureProperties& creature) {
  return BuffHelper::GetBuffResult(world, entity, ::BuffType::MoveSpeed, {.hasBool = creature.Shield.Value > 0})
      .AddFactor;
}

bool isSpedUpByMission(ECreatureType type) {
  return type == ECreatureType::Small || type == ECreatureType::Elite || type == ECreatureType::Boss ||
         type == ECreatureType::Summon;
}

} // namespace

Entity CreatureHelper::OwnerOf(World& world, Entity creature) {
  // Follows one link only, so a master that has a SummonParent too is returned as it is.
  const SummonParent* summon = world.get<SummonParent>(creature);
  return summon ? summon->Value : creature;
}

bool CreatureHelper::IsPausedMonster(World& world, const CreatureProperties& creature) {
  return creature.AtkValue.Team == ETeamId::Monster && world.singleton<GlobalMonsterPause>()->InMonsterPause;
}

float CreatureHelper::CalcCharacterMoveSpeed(World& world, Entity hero) {
  const CreatureProperties& creature = *world.get<CreatureProperties>(hero);
  float speed = BuffHelper::CalcFactor(creature.MoveSpeed, moveSpeedFactor(world, hero, creature));
  // The shooting factors apply only while the gun fires and is not reloading. Without a gun or its
  // table row the walking speed stays.
  const GunProperties* gun = world.get<GunProperties>(creature.EquipGun);
  const GunConfig* config = gun && gun->InShoot && !gun->InReload ? CacheHelper::GetGunConfig(world, gun->Id) : nullptr;
  if (config)
    speed = BuffHelper::CalcFactor(speed * config->MoveSpeedFactor,
                                   BuffHelper::GetBuffResult(world, hero, ::BuffType::ShootingMoveSpeed).AddFactor);
  const PlayerProperties* player = world.get<PlayerProperties>(hero);
  // Weak divides the speed, so a positive speed gets lower but never reaches 0: 6 with Weak 0.5
  // becomes 6 / 1.5 = 4.
  return player && player->Weak > 0 ? speed / (1 + player->Weak) : speed;
}

float CreatureHelper::CalcMonsterMoveSpeed(World& world, Entity monster, float baseSpeed) {
  const CreatureProperties& creature = *world.get<CreatureProperties>(monster);
  float speed = BuffHelper::CalcFactor(baseSpeed, moveSpeedFactor(world, monster, creature));
  // The local hero's buffs change the speed of the enemy team only. Creatures of the player's team
  // skip this block.
  if (creature.AtkValue.Team == ETeamId::Monster) {
    const Entity hero = LocalPlayer(world);
    const auto heroBuffFactor = [&](::BuffType type) { return BuffHelper::GetBuffResult(world, hero, type).AddFactor; };
    // The hero holds the factor, but it counts only if the monster is poisoned. A factor of 0
    // skips the search for the poison buff.
    const float poisonFactor = heroBuffFactor(::BuffType::AttackerPoisonMoveSpeed);
    if (poisonFactor != 0 && BuffHelper::CheckHasBuffType(world, ::BuffType::PoisonDot, monster))
      speed = BuffHelper::CalcFactor(speed, poisonFactor);
    if (isSpedUpByMission(creature.Type))
      speed = BuffHelper::CalcFactor(speed, heroBuffFactor(::BuffType::MissionBuff_MonsterSpeed));
  }
  const SummonParent* summon = world.get<SummonParent>(monster);
  const MonsterConfig* config = summon ? CacheHelper::GetMonsterConfig(world, summon->SelfSummonId) : nullptr;
  if (config && config->SpeedWithAtkSpeed)
    speed = BuffHelper::CalcFactor(speed, BuffHelper::GetSummonAtkSpeedFactor(world, monster));
  return speed;
}

void CreatureHelper::UpdateMonsterForward(World& world, vec3 selfPos, vec3 targetPos, CreatureProperties& creature,
                                          MatCommon* view) {
  // Returning before the timer runs means that a dash, a laser or a turn ban also freezes the time
  // left until the next flip.
  if (creature.InDash || creature.InLaser || creature.BanTurn) return;
  const vec3 forward = normalizeOrZero(targetPos - selfPos);
  creature.FaceForward = creature.MoveForward = forward;
  // The two direction vectors follow the target on every call, but the visible side waits for the
  // timer. Otherwise a target almost straight above or below could make the view flicker.
  if (creature.ForwardTurnTimer > 0) {
    creature.ForwardTurnTimer -= FrameDelta(world);
    return;
  }
  // Restarts even if the side stays the same, so a later change of side can also wait 0.2 seconds.
  creature.ForwardTurnTimer = 0.2f;
  const bool left = forward.x < 0;
  if (creature.LookingLeft == left) return;
  creature.LookingLeft = left;
  if (view) view->InLeft = left;
}

bool CreatureHelper::IsDynamicMonster(EMonsterCollisionType type) {
  return type != EMonsterCollisionType::Character && type != EMonsterCollisionType::Surround;
}

void CreatureHelper::CountMoveDist(World& world, Entity entity, float moveDist) {
  CreatureProperties& creature = *world.get<CreatureProperties>(entity);
  // A longer move still counts, but as 20 units.
  creature.MoveDistTemp += std::min(moveDist, kMaxCountedStep);
  // The shortest possible trigger distance is 1 / 11, about 0.09, so this return never skips a
  // trigger. It only saves the buff query for tiny moves.
  if (creature.MoveDistTemp < 0.05f) return;
  const float frequencyBonus = BuffHelper::GetBuffResult(world, entity, ::BuffType::OnMove1MFrequency).AddFactor;
  // The bonus raises the frequency, so the distance is the inverse: 0 gives 1 unit and 1 gives
  // 0.5. The lower bound of -0.9 keeps the divisor above 0 and the distance at 10 or less.
  const float triggerDistance = 1 / (1 + std::clamp(frequencyBonus, -0.9f, 10.0f));
  // One step can trigger several times, and the rest stays for the next call: 2.3 units at a
  // distance of 1 trigger twice and leave 0.3.
  for (; creature.MoveDistTemp >= triggerDistance; creature.MoveDistTemp -= triggerDistance)
    SkillHelper::DoSkillTrigger(world, entity, {.Type = ESkillTrigger::OnMove1M});
}

void CreatureHelper::CalcWindPos(World& world, const CreatureProperties& creature, vec3& position) {
  const ECreatureType type = creature.Type;
  // A positive CurrBossCount stops the wind for every creature, not just for the boss.
  if (type == ECreatureType::Elite || type == ECreatureType::Boss || type == ECreatureType::Box ||
      type == ECreatureType::Fence || world.singleton<GlobalData>()->CurrBossCount > 0)
    return;
  const BuffResult wind = BuffHelper::GetBuffResult(world, LocalPlayer(world), ::BuffType::MissionBuff_Wind);
  // Param1 is the wind's angle, where 0 means no wind. AddFactor is its speed per second.
  if (wind.Param1 != 0) position += MathHelper::GetForwardByAngle(wind.Param1) * (wind.AddFactor * FrameDelta(world));
}

vec3 CreatureHelper::GetLocalMuzzlePos(World& world, Entity entity) {
  const CreatureMuzzleLocal* muzzle = world.get<CreatureMuzzleLocal>(entity);
  const LocalTransform* transform = world.get<LocalTransform>(entity);
  const CreatureProperties* creature = world.get<CreatureProperties>(entity);
  if (!muzzle || !transform || !creature) return vec3(0);
  // A character's muzzle is neither scaled nor mirrored. For others, (0.5, 1, 0) at scale 2
  // becomes (-1, 2, 0) when looking left.
  if (creature->Type == ECreatureType::Character) return muzzle->Value;
  const vec3 offset = muzzle->Value * transform->scale;
  return creature->LookingLeft ? vec3(-offset.x, offset.y, offset.z) : offset;
}

float CreatureHelper::GetShieldCoolDown(World& world, Entity entity) {
  const float forcedSeconds = BuffHelper::GetBuffResult(world, entity, ::BuffType::ForceShieldCoolDown).Param1;
  // A forced time may be shorter than the 5 second minimum: 2 stays 2, while a RecoveryNeedTime of
  // 3 is raised to 5.
  if (forcedSeconds > 0) return forcedSeconds;
  return std::max(world.get<CreatureProperties>(entity)->Shield.RecoveryNeedTime, 5.0f);
}

} // namespace Combat
