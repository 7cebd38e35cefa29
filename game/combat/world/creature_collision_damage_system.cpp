// Deals damage by contact and by auras.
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

// Queues contact damage for victims close enough to a creature that carries a list of contacts. A
// monster is tested only against the local hero, by distance, while other creatures ask the
// physics helper for overlapping enemies and may also destroy monster bullets. Hits are not
// applied here: they are appended to the victim's DamageBuffer list, which CreatureDamageSystem
// works through. CollisionDamageCdTag on the victim links the two systems, since a hit puts it
// there, an enabled tag blocks further contact hits from whatever source, and the second system
// counts it down.
struct ContactSource {
  Entity entity;
  const CreatureProperties& creature;
  vec3 position;
  float scale;
};

// The direction is passed on with the hit even when the force is zero, and a zero force means that
// the victim isn't moved.
struct Knockback {
  vec3 forward{0}, force{0};
};

// Returns how contact knocks the victim back. Summons knock enemies away from their master, fences push the hero back.
Knockback knockbackOf(World& world, const ContactSource& source, vec3 victim) {
  const vec3 away = MathHelper::GetForward(victim, source.position);
  // Outside the player's team only a fence pushes, with a force of length 30 if the direction is a
  // unit vector. Other creatures still report a direction.
  if (source.creature.AtkValue.Team != ETeamId::Player)
    return {away, source.creature.Type == ECreatureType::Fence ? away * 30.0f : vec3(0)};
  const SummonParent* summon = world.get<SummonParent>(source.entity);
  const LocalTransform* master = summon ? world.get<LocalTransform>(summon->Value) : nullptr;
  // Without a living master there are no buffs to ask for a force, so the hit keeps its direction
  // but doesn't push.
  if (!master) return {away};
  const BuffResult force = BuffHelper::GetBuffResult(world, summon->Value, ::BuffType::SummonHitForce,
                                                     {.checkInt = source.creature.MonsterId});
  // The direction is measured from the master, but the force acts along the line from the summon
  // to the victim. An AddFactor of 0 gives no knockback.
  return {normalizeOrZero(victim - master->position), away * force.AddFactor};
}

void dealContactDamage(World& world, const ContactSource& source, const BuffCollisionDamage& contact, Entity victim) {
  const LocalTransform* transform = world.get<LocalTransform>(victim);
  // The tag sits on the victim, so one contact protects it from the contacts of other creatures
  // too, for as long as the Interval of the contact that hit it.
  if (!transform || world.isEnabled<CollisionDamageCdTag>(victim)) return;
  world.frameEnd.put(victim, CollisionDamageCdTag{contact.Interval});
  const Knockback knockback = knockbackOf(world, source, transform->position);
  const DamageResult damage = DamageHelper::CalcDamage(world, victim,
                                                       {.From = EDamageFrom::Collision,
                                                        .Attacker = source.entity,
                                                        .Calc = contact.DamageCalc,
                                                        .Factor = contact.Factor,
                                                        .AtkValue = source.creature.AtkValue,
                                                        .ForceDamageWith = EDamageWith::Summon});
  BuffHelper::CheckSummonEntitiesAppendBuff(world, source.entity, victim);
  // HitForcePlayer is set for fences only. Without it, knockBack in the damage system ignores the
  // force when the victim is a hero.
  world.frameEnd.append(victim,
                        DamageBuffer{.DamageFrom = EDamageFrom::Collision,
                                     .Damage = damage.Damage,
                                     .Attacker = source.entity,
                                     .Display = {.HitForward = knockback.forward,
                                                 .HitForce = knockback.force,
                                                 .HitEffectId = contact.EffectId,
                                                 .HitSoundId = CacheHelper::RandomInt(world, contact.SoundId),
                                                 .HitForcePlayer = source.creature.Type == ECreatureType::Fence},
                                     .IsCrit = damage.IsCrit,
                                     .IsSuperCrit = damage.IsSuperCrit,
                                     .Percent = damage.Percent});
}

// Works only for summons of the player whose master has a SummonDestroyBullet buff matching
// SelfSummonId. The distance ignores z, so height doesn't protect a bullet.
void destroyBullets(World& world, const ContactSource& source, float radius) {
  const SummonParent* summon = world.get<SummonParent>(source.entity);
  if (!summon || source.creature.AtkValue.Team != ETeamId::Player) return;
  if (!BuffHelper::HasRow(world, summon->Value, ::BuffType::SummonDestroyBullet, {.checkInt = summon->SelfSummonId}))
    return;
  world.each<MonsterBulletTag, LocalTransform>([&](Entity bullet, LocalTransform& transform) {
    if (glm::distance(vec2(transform.position), vec2(source.position)) < radius) RequestDestroy(world, bullet);
  });
}

} // namespace

void CreatureCollisionDamageSystem::run(World& world) {
  const Entity hero = LocalPlayer(world);
  // The result is used without a check, so the local player needs a LocalTransform whenever this
  // system runs.
  const vec3 heroPos = world.get<LocalTransform>(hero)->position;
  world.each<List<BuffCollisionDamage>, CreatureProperties, LocalTransform>(
      [&](Entity entity, List<BuffCollisionDamage>& contacts, CreatureProperties& creature, LocalTransform& transform) {
        if (creature.InDead || creature.InFreeze) return;
        const ContactSource source{entity, creature, transform.position, transform.scale};
        const bool isMonster = creature.AtkValue.Team == ETeamId::Monster;
        const float growthFactor = transform.scale / creature.OriginScale;
        for (std::size_t i = contacts.size(); i-- > 0;) {
          const BuffCollisionDamage& contact = contacts[i];
          // Growth counts twice in grownRadius. With OriginScale 1, scale 2 and Range 1.5, radius
          // is 3 and grownRadius is 6. Monsters reach the hero by the larger value, other
          // creatures hit enemies within the smaller one.
          const float radius = transform.scale * contact.Range, grownRadius = growthFactor * radius;
          if (contact.Range <= 0 || (isMonster && glm::distance(heroPos, transform.position) >= grownRadius)) continue;
          // Leaves the whole creature, not just this contact, because the buff disables all of its
          // contacts. Asking after the distance test saves the lookup for monsters that are out of
          // reach.
          if (BuffHelper::HasRow(world, entity, ::BuffType::DisableCollisionDamage)) return;
          if (isMonster) {
            dealContactDamage(world, source, contact, hero);
            continue;
          }
          for (const Entity enemy : PhysicsHelper::OverlapEnemies(world, entity, transform.position, radius))
            dealContactDamage(world, source, contact, enemy);
          destroyBullets(world, source, grownRadius);
        }
      });
}

// Dead creatures keep their tag and its remaining time. The tag is disabled one run after the time
// is used up: 0.5 s at 0.25 s a frame takes two runs to reach 0, and the third disables it.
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
