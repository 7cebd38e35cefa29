// Deals damage over time, and applies skill actions that change it.
#include "engine/ecs/transform.h"
#include "game/combat/actors/buff_helper.h"
#include "game/combat/world/battle.h"
#include "game/combat/world/creature_helper.h"
#include "game/combat/world/damage_helper.h"
#include "game/combat/world/systems.h"

namespace Combat {
namespace {

// Adds the damage bonus from the attacker's buffs. If the attacker is a summon, its master's buffs are used. In this
// file, a `row` is one damage-over-time effect.
float addBuffBonus(World& world, const BuffDotDamage& row, ::BuffType type, float damage) {
  const BuffResult bonus =
      BuffHelper::GetBuffResult(world, CreatureHelper::OwnerOf(world, row.Attacker), type, {.checkInt = row.BuffId});
  return BuffHelper::CalcFactor(damage, bonus.AddFactor);
}

// FromParam carries the BuffType, from which the damage system picks the number's style when
// numberType is None. HitForce stays zero, so damage over time never knocks back.
void queueHit(World& world, Entity victim, const BuffDotDamage& row, float damage, ENumberType numberType) {
  const LocalTransform* from = world.get<LocalTransform>(row.Attacker);
  const LocalTransform* to = world.get<LocalTransform>(victim);
  world.frameEnd.append(
      victim,
      DamageBuffer{.DamageFrom = EDamageFrom::Buff,
                   .FromParam = int(row.BuffType),
                   .Damage = damage,
                   .Attacker = row.Attacker,
                   .Display = {.HitForward = from && to ? normalizeOrZero(to->position - from->position) : vec3(0),
                               .NumberType = numberType},
                   .Percent = row.Percent});
}

// Only the amount is kept. The queued hit isn't marked as a crit, so it raises no OnCrit event.
float applyCrit(World& world, const BuffDotDamage& row, float damage) {
  return DamageHelper::CalcCrit(world, CreatureHelper::OwnerOf(world, row.Attacker), 0, EDamageType::Element, damage)
      .Damage;
}

// The poison bonus is applied to damage that already includes the general bonus, and it depends on
// the victim being poisoned by any buff, not on this row. With Damage 10 and DamageFactor 1.5,
// both bonuses start from 15.
void dealTick(World& world, Entity victim, const BuffDotDamage& row) {
  float damage = row.Damage * (row.DamageFactor > 0 ? row.DamageFactor : 1);
  damage = addBuffBonus(world, row, ::BuffType::AttackerDotDamage, damage);
  if (BuffHelper::CheckHasBuffType(world, ::BuffType::PoisonDot, victim))
    damage = addBuffBonus(world, row, ::BuffType::AttackerDotDamageWithPoison, damage);
  queueHit(world, victim, row, applyCrit(world, row, damage), ENumberType::None);
}

// Deals all remaining damage of the buff immediately and removes the buff.
void detonate(World& world, Entity victim, List<BuffDotDamage>& rows, const CreatureDotAction& action) {
  // Goes backwards so that removing a row doesn't make the loop skip one.
  for (std::size_t i = rows.size(); i-- > 0;) {
    if (rows[i].BuffId != action.BuffId) continue;
    // A copy is needed, because the row is removed from the list before its values are used.
    const BuffDotDamage row = rows[i];
    rows.removeAt(i);
    // The time left has to be read before RemoveBuffById ends the buff.
    const float timeLeft = BuffHelper::GetLeftTime(world, row.BuffId, victim);
    // With 3 s left and an Interval of 0.5 this gives 6 ticks, so Damage 10 becomes 60 before
    // bonus, crit and AddFac. A curse counts as one tick, and an Interval of 0 gives none instead
    // of dividing by zero.
    const float ticks = action.IsCurse ? 1 : row.Interval > 0 ? timeLeft / row.Interval : 0;
    const float damage =
        applyCrit(world, row, addBuffBonus(world, row, ::BuffType::AttackerDotDamage, row.Damage * ticks));
    queueHit(world, victim, row, damage * action.AddFac, action.IsMelt ? ENumberType::Melt : ENumberType::None);
    BuffHelper::RemoveBuffById(world, action.BuffId, victim);
  }
}

void applyAction(World& world, Entity victim, List<BuffDotDamage>& rows, const CreatureDotAction& action) {
  if (action.Type == EDotAction::CalcDot) return detonate(world, victim, rows, action);
  for (BuffDotDamage& row : rows) {
    if (row.BuffId != action.BuffId) continue;
    // Moves the timer by a share of the time still missing. With Interval 1, Timer 0.2 and AddFac
    // 0.5 it becomes 0.6, and AddFac 1 makes the next tick due at once.
    if (action.Type == EDotAction::AddDotTimer) row.Timer += (row.Interval - row.Timer) * action.AddFac;
    // Replaces the former factor instead of multiplying it, and stays in force for later ticks.
    if (action.Type == EDotAction::SetDotDamageFac) row.DamageFactor = action.AddFac;
  }
}

} // namespace

void CreatureDotActionSystem::run(World& world) {
  world.each<List<CreatureDotAction>, Present<List<BuffDotDamage>>, CreatureProperties>(
      [&](Entity entity, List<CreatureDotAction>& actions, List<BuffDotDamage>& rows, CreatureProperties& creature) {
        // Actions on a dead creature are dropped, not kept for later.
        if (!creature.InDead)
          for (const CreatureDotAction& action : actions) applyAction(world, entity, rows, action);
        actions.clear();
        world.setEnabled<List<CreatureDotAction>>(entity, false);
      });
}

void CreatureDotDamageSystem::run(World& world) {
  const float delta = FrameDelta(world);
  world.each<List<BuffDotDamage>, CreatureProperties>(
      [&](Entity entity, List<BuffDotDamage>& rows, CreatureProperties& creature) {
        // The emptied list is then disabled at the end of this pass, so a dead creature isn't
        // visited again.
        if (creature.InDead) rows.clear();
        for (BuffDotDamage& row : rows) {
          // A row without damage stays in the list, but its timer stands still.
          if (row.Damage <= 0) continue;
          row.Timer += delta;
          if (row.Timer < row.Interval) continue;
          // Time beyond the interval is discarded, so a row ticks at most once a frame. With
          // Interval 0.5 and frames of 0.2 s, it ticks every 0.6 s.
          row.Timer = 0;
          dealTick(world, entity, row);
        }
        if (rows.empty()) world.setEnabled<List<BuffDotDamage>>(entity, false);
      });
}

// Lowers the number of recent hit effects of each creature every 0.2 s, so that new ones can appear.
void CreatureHitEffectControlSystem::run(World& world) {
  const float delta = FrameDelta(world);
  world.each<CreatureHitEffect>([&](Entity entity, CreatureHitEffect& effects) {
    effects.Timer += delta;
    if (effects.Timer < 0.2f) return;
    effects.Timer = 0;
    // One step frees one effect, so a Count of 3 needs three steps, at least 0.6 s, until the
    // component is disabled.
    if (--effects.Count <= 0) world.setEnabled<CreatureHitEffect>(entity, false);
  });
}

} // namespace Combat
