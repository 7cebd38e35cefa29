// Damage by touch and by auras.
#include "engine/ecs/transform.h"
#include "game/combat/actors/buff_helper.h"
#include "game/combat/actors/bullets.h"
#include "game/combat/monsters/monsters.h"
#include "game/combat/world/battle.h"
#include "game/combat/world/cache_helper.h"
#include "game/combat/world/damage_helper.h"
#include "game/combat/world/physics_helper.h"
#include "game/combat/world/systems.h"
#include "game/shell/math_helper.h"

namespace Combat {
namespace {

struct Toucher {
  Entity entity;
  const CreatureProperties& creature;
  vec3 position;
  float scale;
};

struct Knock {
  vec3 forward{0}, force{0};
};

// A summon's touch throws enemies away from its master; a fence throws the hero back.
Knock knockOf(World& world, const Toucher& toucher, vec3 victim) {
  const vec3 away = MathHelper::GetForward(victim, toucher.position);
  if (toucher.creature.AtkValue.Team != ETeamId::Player)
    return {away, toucher.creature.Type == ECreatureType::Fence ? away * 30.0f : vec3(0)};
  const SummonParent* summon = world.get<SummonParent>(toucher.entity);
  const LocalTransform* master = summon ? world.get<LocalTransform>(summon->Value) : nullptr;
  if (!master) return {away};
  const BuffResult force = BuffHelper::GetBuffResult(world, summon->Value, ::BuffType::SummonHitForce,
                                                     {.checkInt = toucher.creature.MonsterId});
  return {normalizeOrZero(victim - master->position), away * force.AddFactor};
}

void touch(World& world, const Toucher& toucher, const BuffCollisionDamage& row, Entity victim) {
  const LocalTransform* place = world.get<LocalTransform>(victim);
  if (!place || world.isEnabled<CollisionDamageCdTag>(victim)) return;
  world.frameEnd.put(victim, CollisionDamageCdTag{row.Interval});
  const Knock knock = knockOf(world, toucher, place->position);
  const DamageResult damage = DamageHelper::CalcDamage(world, victim,
                                                       {.From = EDamageFrom::Collision,
                                                        .Attacker = toucher.entity,
                                                        .Calc = row.DamageCalc,
                                                        .Factor = row.Factor,
                                                        .AtkValue = toucher.creature.AtkValue,
                                                        .ForceDamageWith = EDamageWith::Summon});
  BuffHelper::CheckSummonEntitiesAppendBuff(world, toucher.entity, victim);
  world.frameEnd.append(victim,
                        DamageBuffer{.DamageFrom = EDamageFrom::Collision,
                                     .Damage = damage.Damage,
                                     .Attacker = toucher.entity,
                                     .Display = {.HitForward = knock.forward,
                                                 .HitForce = knock.force,
                                                 .HitEffectId = row.EffectId,
                                                 .HitSoundId = CacheHelper::RandomInt(world, row.SoundId),
                                                 .HitForcePlayer = toucher.creature.Type == ECreatureType::Fence},
                                     .IsCrit = damage.IsCrit,
                                     .IsSuperCrit = damage.IsSuperCrit,
                                     .Percent = damage.Percent});
}

void destroyBullets(World& world, const Toucher& toucher, float reach) {
  const SummonParent* summon = world.get<SummonParent>(toucher.entity);
  if (!summon || toucher.creature.AtkValue.Team != ETeamId::Player) return;
  if (!BuffHelper::HasRow(world, summon->Value, ::BuffType::SummonDestroyBullet, {.checkInt = summon->SelfSummonId}))
    return;
  world.each<MonsterBulletTag, LocalTransform>([&](Entity bullet, LocalTransform& place) {
    if (glm::distance(vec2(place.position), vec2(toucher.position)) < reach) RequestDestroy(world, bullet);
  });
}

} // namespace

void CreatureCollisionDamageSystem::run(World& world) {
  const Entity hero = LocalPlayer(world);
  const vec3 heroPos = world.get<LocalTransform>(hero)->position;
  world.each<List<BuffCollisionDamage>, CreatureProperties, LocalTransform>(
      [&](Entity entity, List<BuffCollisionDamage>& rows, CreatureProperties& creature, LocalTransform& place) {
        if (creature.InDead || creature.InFreeze) return;
        const Toucher toucher{entity, creature, place.position, place.scale};
        const bool ofMonsters = creature.AtkValue.Team == ETeamId::Monster;
        const float growth = place.scale / creature.OriginScale;
        for (std::size_t i = rows.size(); i-- > 0;) {
          const BuffCollisionDamage& row = rows[i];
          const float radius = place.scale * row.Range, reach = growth * radius;
          if (row.Range <= 0 || (ofMonsters && glm::distance(heroPos, place.position) >= reach)) continue;
          if (BuffHelper::HasRow(world, entity, ::BuffType::DisableCollisionDamage)) return;
          if (ofMonsters) {
            touch(world, toucher, row, hero);
            continue;
          }
          for (const Entity enemy : PhysicsHelper::OverlapEnemies(world, entity, place.position, radius))
            touch(world, toucher, row, enemy);
          destroyBullets(world, toucher, reach);
        }
      });
}

void CreatureCollisionDamageCDSystem::run(World& world) {
  const float delta = FrameDelta(world);
  world.each<CollisionDamageCdTag, CreatureProperties>(
      [&](Entity entity, CollisionDamageCdTag& coolDown, CreatureProperties& creature) {
        if (creature.InDead) return;
        if (coolDown.Value > 0) coolDown.Value -= delta;
        else world.setEnabled<CollisionDamageCdTag>(entity, false);
      });
}

} // namespace Combat
