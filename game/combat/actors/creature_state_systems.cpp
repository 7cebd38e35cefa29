// Timed states of creatures: taunted, rooted, invulnerable and knocked back. Also restores broken shields.
#include "engine/ecs/transform.h"
#include "game/combat/actors/buff_helper.h"
#include "game/combat/actors/loop_effect.h"
#include "game/combat/actors/states.h"
#include "game/combat/actors/systems.h"
#include "game/combat/hero/skills/skill_helper.h"
#include "game/combat/world/battle.h"
#include "game/combat/world/creature_helper.h"

#include <algorithm>

namespace Combat {
namespace {

// Advances the timer and returns whether the state has expired. A duration of 0 never expires.
bool runsOut(float& timer, float duration, float dt) {
  if (duration <= 0) return false;
  // The timer has to exceed the duration, not just reach it. With a duration of 0.5 and steps of
  // 0.25, the third call returns true.
  timer += dt;
  return timer > duration;
}

// Visits all creatures in a state, except monsters during a monster pause, which stops their timers.
template<class State, class Visit> void eachTicking(World& world, Visit&& visit) {
  const bool monstersFrozen = world.singleton<GlobalMonsterPause>()->InMonsterPause;
  world.each<State, CreatureProperties>([&](Entity entity, State& state, const CreatureProperties& creature) {
    // Dead creatures are visited too, so their states go on expiring.
    if (!monstersFrozen || creature.AtkValue.Team != ETeamId::Monster) visit(entity, state);
  });
}

} // namespace

// Ends a taunt on death, invincibility or timeout. It does not use eachTicking, so taunts on
// monsters also run down during a monster pause.
void CreatureForceTargetSystem::run(World& world) {
  const float dt = FrameDelta(world);
  world.each<ForceTargetTag, CreatureProperties>(
      [&](Entity entity, ForceTargetTag& taunt, const CreatureProperties& creature) {
        if (creature.InDead || BuffHelper::HasRow(world, entity, ::BuffType::Invincible) ||
            runsOut(taunt.Timer, taunt.DestroyDelay, dt))
          world.setEnabled<ForceTargetTag>(entity, false);
      });
}

void CreatureDisableHitForceSystem::run(World& world) {
  const float dt = FrameDelta(world);
  eachTicking<DisableHitForceTag>(world, [&](Entity entity, DisableHitForceTag& state) {
    if (runsOut(state.Timer, state.DestroyDelay, dt)) world.setEnabled<DisableHitForceTag>(entity, false);
  });
}

void CreatureDisableHurtSystem::run(World& world) {
  const float dt = FrameDelta(world);
  eachTicking<DisableHurtTag>(world, [&](Entity entity, DisableHurtTag& state) {
    if (runsOut(state.Timer, state.ContTime, dt)) world.setEnabled<DisableHurtTag>(entity, false);
  });
}

// Ends a root and lifts the side effects that came with it. The two flags record which of them
// this root has to undo.
void CreatureDisableMoveSystem::run(World& world) {
  const float dt = FrameDelta(world);
  eachTicking<DisableMoveTag>(world, [&](Entity entity, DisableMoveTag& state) {
    if (!runsOut(state.Timer, state.DestroyDelay, dt)) return;
    // The event leaves Param1 unset. A value of 1 would switch the effect on, so this one switches
    // it off.
    if (state.DisableAutoTarget)
      world.frameEnd.append(entity, CreatureEvents{.Type = ECreatureEvent::DisableAutoTarget});
    if (state.BanTurn) world.frameEnd.append(entity, CreatureEvents{.Type = ECreatureEvent::BanTurn});
    // Cleared only after the events are queued, because the flags decide which are sent. Left set,
    // they would carry over to the next root.
    state.DisableAutoTarget = state.BanTurn = false;
    world.setEnabled<DisableMoveTag>(entity, false);
  });
}

void CreatureRepelSystem::run(World& world) {
  const float dt = FrameDelta(world);
  const float decay = std::min(10 * dt, 1.0f); // above 1, the force would change its direction each frame and grow
  // Moves by the current force and then weakens it. At dt 0.02 the decay is 0.2, so a force of 10
  // moves the creature by 0.2 and drops to 8.
  world.each<RepelTag, CreatureProperties, LocalTransform>(
      [&](Entity entity, RepelTag& repel, const CreatureProperties& creature, LocalTransform& transform) {
        if (!creature.InDead) {
          transform.position += repel.HitForce * dt;
          repel.HitForce -= repel.HitForce * decay;
        }
        // Compares squared lengths, so the knockback ends below a force of 0.05. The limit is
        // needed because a force that shrinks by a share each frame would otherwise linger for a
        // long time.
        if (creature.InDead || glm::dot(repel.HitForce, repel.HitForce) < 0.0025f)
          world.setEnabled<RepelTag>(entity, false);
      });
}

// Counts down until the creature can be knocked back again. The cooldown stands still while the
// creature is dead.
void CreatureRepelCdSystem::run(World& world) {
  const float dt = FrameDelta(world);
  world.each<RepelCdTag, CreatureProperties>([&](RepelCdTag& cd, const CreatureProperties& creature) {
    if (creature.InDead || cd.CanRepel) return;
    cd.Timer -= dt;
    cd.CanRepel = cd.Timer <= 0;
  });
}

void CreatureShieldRecoverySystem::run(World& world) {
  const float dt = FrameDelta(world);
  world.each<CreatureProperties>([&](Entity entity, CreatureProperties& creature) {
    Shield& shield = creature.Shield;
    if (!shield.InBreak || creature.InDead) return; // waits for the revival, so that the player sees the shield return
    shield.RecoveryTimer += dt;
    // The cooldown is looked up each frame, so a change to it also affects a recovery that is
    // already running.
    if (shield.RecoveryTimer < CreatureHelper::GetShieldCoolDown(world, entity)) return;
    shield.RecoveryTimer = 0;
    shield.Value = shield.MaxValue;
    shield.InBreak = false;
    // A uid of 0 means that no shield effect is stored. The check keeps a second loop effect from
    // being started over the first.
    if (shield.ShieldEffectUid == 0) shield.ShieldEffectUid = LoopEffect::Start(world, entity, shield.EffectId);
  });
}

// Drops list entries whose buff no longer exists or whose skill is no longer valid, so that the
// lists do not fill up with stale entities.
void CreatureEntitiesDestroySystem::run(World& world) {
  world.each<Present<List<BuffEntities>>, Present<List<SkillEntities>>>(
      [&](List<BuffEntities>& buffs, List<SkillEntities>& skills) {
        // Runs backwards because removing an entry must not make the loop skip one that is still
        // unchecked. An empty list ends the loop at once.
        for (std::size_t i = buffs.size(); i-- > 0;)
          if (world.get<BuffProperties>(buffs[i].Value) == nullptr) buffs.removeAt(i);
        for (std::size_t i = skills.size(); i-- > 0;)
          if (!SkillHelper::IsValidSkill(world, skills[i].Value)) skills.removeAt(i);
      });
}

} // namespace Combat
