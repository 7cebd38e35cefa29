// Creates monsters of every type, including crates, fences and summons.
#include "engine/base/log_context.h"
#include "engine/base/maths.h"
#include "engine/ecs/transform.h"
#include "game/combat/actors/buff_helper.h"
#include "game/combat/actors/states.h"
#include "game/combat/monsters/monsters.h"
#include "game/combat/monsters/movement.h"
#include "game/combat/world/battle.h"
#include "game/combat/world/cache_helper.h"
#include "game/combat/world/factory_helper.h"
#include "game/combat/world/physics_helper.h"
#include "game/combat/world/templates.h"
#include "game/shell/math_helper.h"

#include <algorithm>
#include <string>

namespace Combat {
namespace {

// Values by which bosses, elites and other monsters differ.
struct TypeTraits {
  // Factor on the scale from the monster's row and its resource.
  float Size = 1;
  // RepelFactor is only the default: repelFactor() can replace it. RepelCoolDown becomes the
  // maximum of the monster's RepelCdTag.
  float RepelFactor = 1, RepelCoolDown = 0.5f;
  float SkillScale = 1; // enlarges bullets and effects of monsters with SkillWithScale
  float Outline = 0;
  vec4 OutlineColor{0};
};

// The braced values of bosses and elites follow the order of the fields in TypeTraits, so a field
// inserted there shifts them. The extra scale has no effect on these two types.
TypeTraits traitsOf(ECreatureType type, float extraScale) {
  if (type == ECreatureType::Boss) return {3.5f, 0.05f, 1000, 2, 0.25f, {1, 0, 0, 1}};
  if (type == ECreatureType::Elite) return {2.5f, 0.75f, 1, 1.5f, 0.25f, {1, 1, 0, 1}};
  // An extra scale of 0.4 gives a size of 1 + 0.75 * 0.4 = 1.3. Zero or a negative value keeps the
  // size 1.
  return {.Size = extraScale > 0 ? 1 + 0.75f * extraScale : 1};
}

// Returns the monster's collision body. Its size is also the range of the monster's contact damage. Fences are
// obstacles that creatures can't enter.
Body bodyOf(ESpawnTemplate spawnTemplate, EMonsterCollisionType collisionType, ETeamId team) {
  const auto circle = [&](BodyGroup group, float radius) {
    return Body{.radius = radius, .layer = PhysicsHelper::GetTeamLayer(team), .group = uint8_t(group)};
  };
  // The spawn template comes before the collision type: a monster from a Rush or Surround spawn
  // point gets this body whatever its row says, even if the row describes a fence.
  if (spawnTemplate == ESpawnTemplate::Rush) return circle(BodyGroup::Free, 0.4f);
  if (spawnTemplate == ESpawnTemplate::Surround) return circle(BodyGroup::Surrounding, 0.5f);
  switch (collisionType) {
  case EMonsterCollisionType::None: return circle(BodyGroup::Free, 0.4f);
  case EMonsterCollisionType::Character: return circle(BodyGroup::Standing, 0.6f);
  case EMonsterCollisionType::Surround: return circle(BodyGroup::Surrounding, 0.5f);
  case EMonsterCollisionType::Fence_Vert:
  case EMonsterCollisionType::Fence_Horiz:
    // Fences are boxes, so they set halfSize instead of radius, and they lie on the obstacle layer
    // instead of their team's layer.
    return {.halfSize = vec2(0.5f), .layer = PhysicsLayers::Obstacle, .group = uint8_t(BodyGroup::Fence)};
  // CreateMonster adds a body only if its layer isn't 0.
  case EMonsterCollisionType::Empty: return {};
  default: return circle(BodyGroup::Ordinary, 0.4f);
  }
}

float repelFactor(const TypeTraits& traits, ESpawnTemplate spawnTemplate, const MonsterConfig& config) {
  if (config.BanRepel) return 0;
  if (spawnTemplate == ESpawnTemplate::Surround) return 0.4f;
  const bool isFence = config.CollisionType == EMonsterCollisionType::Fence_Vert ||
                       config.CollisionType == EMonsterCollisionType::Fence_Horiz;
  // A fence from a Rush spawn point has a free circle as its body, so it is treated like other
  // monsters here and gets the factor of its type.
  return isFence && spawnTemplate != ESpawnTemplate::Rush ? -1 : traits.RepelFactor;
}

// What the move mode decides about a new monster.
struct Movement {
  // Starts as the requested position, which the move mode can change. Later steps must use this
  // value and not MonsterSpawnParams::BornPos.
  vec3 BornPos{0};
  float Speed = 0;    // stored in CreatureProperties::MoveSpeed
  // Starts as the requested AutoDestroyDelay.
  float LifeTime = 0; // seconds; 0 or less: lifetime of the monster's row
};

// Adds the components of the monster's move mode. The mode of the spawn point overrides that of the monster's row.
Movement addMovement(World& world, Entity monster, const MonsterConfig& config,
                     const SpawnMonsterProperties& spawnPoint, const MonsterSpawnParams& params) {
  // The configuration is taken as a whole. If the spawn point sets a move mode, its parameters
  // apply too, and those of the monster's row are not used to fill gaps.
  const MonsterMoveConfig& move =
      spawnPoint.MoveConfig.MoveMode != EMonsterMoveMode::None ? spawnPoint.MoveConfig : config.Move;
  const float moveParams[] = {move.MoveParam1, move.MoveParam2, move.MoveParam3,
                              move.MoveParam4, move.MoveParam5, move.MoveParam6};
  Movement movement{.BornPos = params.BornPos, .LifeTime = params.AutoDestroyDelay};
  // If no kind is registered for the mode, no movement components are added, the speed stays 0,
  // and the position and lifetime stay as requested.
  if (const MoveKind* kind = MoveKinds::find(move.MoveMode))
    kind->Begin(
        {world, monster, spawnPoint, params, !config.BanTurn, movement.BornPos, movement.Speed, movement.LifeTime},
        moveParams);
  return movement;
}

// The meaning of the parameters depends on the mode. For Shoot, AttackParam1 is the gun, which
// CreateMonster reads, and AttackParam2 is the range. For Melee, AttackParam1 is the cooldown,
// rounded to an integer by toInt, and AttackParam2 is the delay. Other modes get no attack tag.
void addAttack(CommandBuffer& changes, Entity monster, const MonsterAttackConfig& attack) {
  if (attack.AttackMode == EMonsterAttackMode::Shoot)
    changes.put(monster, MonsterAttackTag{.Mode = attack.AttackMode, .Range = attack.AttackParam2});
  if (attack.AttackMode == EMonsterAttackMode::Melee)
    changes.put(monster, MonsterAttackTag{.Mode = attack.AttackMode,
                                          .Range = 0.75f,
                                          .BulletId = 1,
                                          .Delay = attack.AttackParam2,
                                          .Cd = float(toInt(attack.AttackParam1))});
}

// `bornPos` is passed separately because the move mode can have changed the position in `params`.
// HpFac holds only the factor of this spawn, without the factor of the monster's row.
MonsterProperties monsterProperties(const MonsterConfig& config, const SpawnMonsterProperties& spawnPoint,
                                    const MonsterSpawnParams& params, vec3 bornPos) {
  MonsterProperties monster;
  monster.Id = config.Id;
  monster.SpawnPointId = spawnPoint.Id;
  monster.SpawnHp = spawnPoint.Hp;
  monster.WaveHp = spawnPoint.WaveHp;
  monster.BornPos = bornPos;
  monster.DynamicExpDropProb = spawnPoint.ExpDropProb;
  monster.DynamicExpFactor = spawnPoint.ExpFactor;
  monster.DynamicGoldDropProb = spawnPoint.GoldDropProb;
  monster.DynamicGoldFactor = spawnPoint.GoldFactor;
  monster.DestroyResId = config.DestroyResId;
  monster.CollisionType = config.CollisionType;
  monster.BanDrop = params.BanDrop;
  monster.HpFac = params.Hp;
  monster.DailyBossId = spawnPoint.DailyBossId;
  return monster;
}

// Returns the damage that the monster itself deals by contact. Its buffs can add further contact damage.
BuffCollisionDamage makeContactDamage(const MonsterConfig& config, float range) {
  // This damage belongs to no buff, hence the id -1.
  return {.BuffId = -1,
          .DamageCalc = EDamageCalc::RoleDamage,
          .Factor = 1,
          .Interval = config.CollisionDamageInterval,
          .Range = range,
          .SoundId = config.CollisionHitSound,
          .EffectId = config.CollisionHitEffect};
}

// Returns the properties that don't depend on the monster's position and size.
CreatureProperties creatureProperties(World& world, const MonsterConfig& config,
                                      const SpawnMonsterProperties& spawnPoint, const MonsterSpawnParams& params,
                                      const TypeTraits& traits) {
  const bool isEnemy = params.AtkValue.Team == ETeamId::Monster;
  // Only the Monster team gets the battle's base health. With a row factor of 2, a spawn factor of
  // 1.5 and a BaseHp of 100, an enemy has 300 health, while the same monster on the player's team
  // has 3.
  const float baseHp = isEnemy ? world.singleton<GlobalData>()->MonsterProps.BaseHp : 1;
  CreatureProperties creature;
  creature.Type = spawnPoint.CreatureType;
  // The attack of the row is already multiplied in here, so a gun that is created with this value
  // includes it.
  creature.AtkValue = {config.AtkFac * params.AtkValue.Atk, params.AtkValue.Crit, params.AtkValue.Team};
  creature.OriginMaxHp = creature.CurHp = creature.MaxHp = config.HpFac * params.Hp * baseHp;
  creature.RepelDistFactor = repelFactor(traits, spawnPoint.Template, config);
  creature.BulletDontCheckMaster = config.DontCheckBullet;
  creature.BanSummonTarget = spawnPoint.BanSummonTarget;
  creature.DisableAutoTarget = config.BanAutoTarget;
  creature.DisableBuff = config.BanBuff;
  creature.IsSummon = bool(params.Parent);
  creature.MonsterId = params.MonsterId;
  // Without SkillWithScale, even a boss keeps bullets and effects at their normal size.
  creature.ScaleWithSkill = config.SkillWithScale ? traits.SkillScale : 1;
  return creature;
}

// Reads OriginScale from `creature`, so CreateMonster must set it before the call.
void addView(World& world, Entity monster, const CreatureProperties& creature, int resourceId,
             const TypeTraits& traits) {
  CommandBuffer& changes = world.initEnd;
  if (creature.Type != ECreatureType::Fence) {
    // A monster that appears during a pause starts with its animation stopped, like those already
    // on the field. Summons are exempt from the pause.
    const bool isPaused = world.singleton<GlobalMonsterPause>()->InMonsterPause && !creature.IsSummon;
    changes.put(monster, MatCommon{.FpsFactor = isPaused ? 0.0f : 1.0f});
    changes.put(monster, MatBlend{.Color = vec4(1)});
  }
  // A small monster starts at a random frame of its animation, so that a crowd doesn't move in step.
  const bool isSmall = creature.Type == ECreatureType::Small;
  changes.put(monster, HybridLinkTag{.Id = resourceId,
                                     .Type = HybridType::Monster,
                                     .Scale = creature.OriginScale,
                                     .Outline = traits.Outline,
                                     .Color = traits.OutlineColor,
                                     .FpsStart = isSmall ? world.singleton<RandomSeeds>()->range(0, 10) : 0,
                                     .AllowAlpha = creature.AtkValue.Team != ETeamId::Monster});
}

} // namespace

// Both table rows are looked up before anything is created, so a failed call leaves no half-built
// entity behind. The components are then recorded in the command buffer and exist from the end of
// the initialisation phase.
Entity FactoryHelper::CreateMonster(World& world, const SpawnMonsterProperties& spawnPoint,
                                    const MonsterSpawnParams& params) {
  const MonsterConfig* config = CacheHelper::GetMonsterConfig(world, params.MonsterId);
  const ResourceConfig* resource = config ? CacheHelper::GetResourceConfig(world, config->ResId) : nullptr;
  if (!resource) return {};
  const LogContext logContext("Monster", config->Id);
  CommandBuffer& changes = world.initEnd;
  const TypeTraits traits = traitsOf(spawnPoint.CreatureType, spawnPoint.ExtraScale);
  const Body body = bodyOf(spawnPoint.Template, config->CollisionType, params.AtkValue.Team);
  // The row, the resource and the type are multiplied first, and the requested enlargement is
  // applied to their product. An elite with both table scales at 1 starts from 2.5.
  const float scale = BuffHelper::CalcFactor(config->Scale * resource->Scale * traits.Size, params.AddScaleFactor);

  const Entity monster = changes.create(world.singleton<GlobalTemplates>()->Monster);
  // Comes before the transform, the properties and the effect because all of them need the final
  // position.
  const Movement movement = addMovement(world, monster, *config, spawnPoint, params);
  changes.put(monster, LocalTransform{.position = movement.BornPos, .scale = scale});
  if (body.layer != 0) changes.put(monster, body);

  CreatureProperties creature = creatureProperties(world, *config, spawnPoint, params, traits);
  // creatureProperties() leaves these two fields open. They must be filled in before `creature` is
  // put into the command buffer.
  creature.OriginScale = scale;
  creature.MoveSpeed = movement.Speed;
  // The gun needs the monster as its master and the monster stores the gun, so the monster's
  // handle is created first and its properties are recorded only after the gun is known.
  if (config->Attack.AttackMode == EMonsterAttackMode::Shoot) {
    creature.DefaultGunId = toInt(config->Attack.AttackParam1);
    creature.EquipGun = CreateGun(world, changes, creature.DefaultGunId, creature.AtkValue, monster);
  }
  changes.put(monster, creature);
  changes.put(monster, RepelCdTag{.Max = traits.RepelCoolDown});
  changes.put(monster, monsterProperties(*config, spawnPoint, params, movement.BornPos));
  addAttack(changes, monster, config->Attack);
  // An interval of 0 means no contact damage. The larger extent is the range, which covers both
  // shapes: 0.6 for a standing circle with radius 0.6, and 0.5 for a fence with half size 0.5.
  if (config->CollisionDamageInterval > 0)
    changes.append(monster, makeContactDamage(*config, std::max(body.radius, body.halfSize.x)));
  if (config->BanHurt) changes.setEnabled<DisableHurtTag>(monster, true);
  if (params.Parent) changes.put(monster, SummonParent{params.MonsterId, params.Parent});
  // The lifetime of the spawn or move mode comes before that of the row: 8 and 20 seconds give 8,
  // while 0 and 20 give 20. If both are 0, the monster gets no timer.
  const float lifeTime = movement.LifeTime > 0 ? movement.LifeTime : config->DelayDestroySec;
  if (lifeTime > 0) changes.put(monster, MonsterDelayDestroy{.DelayTime = lifeTime});
  // The tag sits on the global entity, where GlobalInitialSystem put it in a disabled state, so a
  // boss only has to enable it.
  if (creature.Type == ECreatureType::Boss) changes.setEnabled<GlobalClearMonsterTag>(GlobalEntity(world), true);

  const int bornEffect = params.BornEffect > 0 ? params.BornEffect : config->BornRes;
  // The effect is a separate entity that is requested at the final position and removed after one
  // second.
  if (bornEffect > 0)
    Request(world, EffectCreateBuffer{.ResourceId = bornEffect, .Pos = movement.BornPos, .DelayDestroy = 1});
  addView(world, monster, creature, resource->Id, traits);
  return monster;
}

} // namespace Combat
