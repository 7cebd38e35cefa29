// Forced movement of creatures: dashes, and fields that pull enemies in.
#include "engine/ecs/transform.h"
#include "game/combat/actors/buff_helper.h"
#include "game/combat/actors/states.h"
#include "game/combat/actors/systems.h"
#include "game/combat/monsters/monsters.h"
#include "game/combat/world/battle.h"
#include "game/combat/world/creature_helper.h"
#include "game/combat/world/physics_helper.h"
#include "game/combat/world/requests.h"
#include "game/shell/math_helper.h"

namespace Combat {
namespace {

// Moves creatures by force through two pairs of systems that hand over work in components.
// CreatureDashEnterSystem turns a SkillDashAction into a filled CreatureDashTag, and
// CreatureDashUpdateSystem steps the creature along it until its time is used up, then requests
// the follow-up skill. CreatureAttackerAbsorbSystem repeatedly puts an AbsorbTag on enemies near a
// field, and CreatureAbsorbSystem drags the tagged creatures towards the target. Tags are switched
// on through frameEnd but switched off directly.
void faceDash(World& world, Entity entity, CreatureProperties& creature, vec3 forward) {
  MatCommon* const material = world.get<MatCommon>(entity);
  // A purely vertical dash has forward.x == 0, which counts as facing right.
  if (material == nullptr || creature.Type == ECreatureType::Character || creature.LookingLeft == (forward.x < 0))
    return;
  creature.LookingLeft = material->InLeft = forward.x < 0;
}

// Creates after-images that start where the dash started and follow the creature.
void leaveShadows(World& world, Entity entity, CreatureDashTag& dash, float dt) {
  dash.CreateShadowTimer += dt;
  // The tolerance of 0.05 s lets a shadow appear a little early. With 3 shadows in 0.6 s the
  // interval is 0.2, so one is due once the timer reaches 0.15. A ShadowCount of 0 always returns
  // here.
  if (dash.CreateShadowTimer < dash.CreateShadowInterval - 0.05f || dash.CurShadowCount >= dash.Action.ShadowCount)
    return;
  dash.CurShadowCount += 1;
  dash.CreateShadowTimer = 0;
  // Each shadow gets the whole TotalTime, not the rest of it, because even a late one has the full
  // path from StartPos ahead of it.
  Request(world, EffectCreateBuffer{.ResourceId = dash.Action.ShadowResourceId,
                                    .Pos = dash.StartPos,
                                    .DelayDestroy = dash.TotalTime,
                                    .FlipToLeft = dash.Forward.x < 0,
                                    .FollowData = {true, entity, dash.Action.Speed}});
}

// Returns the position after one step. Heroes slide along walls; other creatures stop in front of them.
vec3 dashStep(World& world, Entity entity, const CreatureProperties& creature, const LocalTransform& transform,
              vec3 forward, float distance) {
  if (creature.Type == ECreatureType::Character) {
    const vec3 goal = PhysicsHelper::Move(world, transform.position, forward, distance);
    // The slide works in two dimensions only, so z is carried over from the goal.
    return vec3(PhysicsHelper::GetBodies(world).moveAndSlide(entity, vec2(goal)), goal.z);
  }
  Hit wall;
  const bool blocked =
      PhysicsHelper::RayCast(world, PhysicsLayers::Obstacle, transform.position, forward, transform.scale / 2, wall);
  // A blocked creature loses the whole step, but its dash timer keeps running, so the dash still
  // ends on time.
  return blocked ? transform.position : transform.position + forward * distance;
}

// Requests the follow-up skill at the place where the dash really ended. Recursion grows by one
// while RootSkillId is passed on, so the chain of skills stays traceable to its root.
void castAfterDash(World& world, Entity entity, const SkillDashAction& dash, vec3 position) {
  if (dash.AfterSkillId <= 0) return;
  Request(world, CreateSkillBuffer{.Master = entity,
                                   .SkillId = dash.AfterSkillId,
                                   .AtkValue = dash.SkillAtkValue,
                                   .StartEntity = entity,
                                   .StartPos = position,
                                   .IsFromSkill = true,
                                   .Recursion = dash.SkillRecursionCount + 1,
                                   .RootSkillId = dash.RootSkillId,
                                   .PrevTarget = {true, dash.PrevTarget, dash.PrevTargetPos}});
}

} // namespace

// Present also matches creatures whose CreatureDashTag is disabled, which is the normal state
// before a dash.
void CreatureDashEnterSystem::run(World& world) {
  world.each<SkillDashAction, Present<CreatureDashTag>, CreatureProperties, LocalTransform>(
      [&](Entity entity, const SkillDashAction& request, CreatureDashTag& dash, CreatureProperties& creature,
          const LocalTransform& transform) {
        // The request is consumed before the death check, so a dead creature does not dash later
        // when it is revived.
        world.setEnabled<SkillDashAction>(entity, false);
        if (creature.InDead) return;
        const vec3 offset(vec2(request.Pos - transform.position), 0);
        // Without a speed, the dash ends immediately.
        const float time = request.Speed > 0 ? glm::length(offset) / request.Speed : 0;
        // Assigning the whole tag also resets CurTime and the shadow counters of the previous
        // dash. For 6 units at speed 12 with 5 shadows, TotalTime is 0.5 and the interval 0.1.
        dash = {.Action = request,
                .TotalTime = time,
                .Forward = normalizeOrZero(offset),
                .StartPos = transform.position,
                .CreateShadowInterval =
                    request.ShadowCount > 0 ? time / static_cast<float>(request.ShadowCount) : time};
        world.frameEnd.setEnabled<CreatureDashTag>(entity, true);
        faceDash(world, entity, creature, dash.Forward);
        creature.InDash = true;
      });
}

void CreatureDashUpdateSystem::run(World& world) {
  const float dt = FrameDelta(world);
  const bool monstersFrozen = world.singleton<GlobalMonsterPause>()->InMonsterPause;
  world.each<CreatureDashTag, CreatureProperties, LocalTransform>(
      [&](Entity entity, CreatureDashTag& dash, CreatureProperties& creature, LocalTransform& transform) {
        // Tag and InDash are cleared together, so that the creature does not count as dashing
        // without a running dash.
        const auto end = [&] {
          world.setEnabled<CreatureDashTag>(entity, false);
          creature.InDash = false;
        };
        // Death ends the dash without casting the follow-up skill.
        if (creature.InDead) return end();
        // A frozen monster keeps its tag and timer and continues the dash from the same point
        // after the pause.
        if (monstersFrozen && creature.AtkValue.Team == ETeamId::Monster) return;

        leaveShadows(world, entity, dash, dt);
        const vec3 goal = dashStep(world, entity, creature, transform, dash.Forward, dt * dash.Action.Speed);
        // Must run before the position is overwritten. It counts the distance really covered,
        // which is 0 in front of a wall.
        CreatureHelper::CountMoveDist(world, entity, glm::length(goal - transform.position));
        transform.position = goal;
        dash.CurTime += dt;
        // The timer is checked after the step, so a dash with a TotalTime of 0 ends in its first
        // update and still casts its follow-up skill.
        if (dash.CurTime < dash.TotalTime) return;
        castAfterDash(world, entity, dash.Action, goal);
        end();
      });
}

void CreatureAttackerAbsorbSystem::run(World& world) {
  const float dt = FrameDelta(world);
  world.each<AttackerAbsorbTag>([&](Entity entity, AttackerAbsorbTag& field) {
    field.TimerCont += dt;
    if (field.TimerCont >= field.ContTime) return world.setEnabled<AttackerAbsorbTag>(entity, false);
    // Counts down to the next pull, while TimerCont measures the life of the whole field.
    field.Timer -= dt;
    if (field.Timer > 0) return;
    // With an interval of 0.5, each pull lasts 0.6 s. Only enemies that already own an AbsorbTag
    // component can be pulled, and each new pull replaces the old tag together with its timer.
    field.Timer = field.Interval;
    // Each pull lasts slightly longer than the interval, so that there is no gap before the next one.
    for (const Entity enemy : PhysicsHelper::OverlapEnemies(world, entity, field.CenterPos, field.Radius))
      if (world.get<AbsorbTag>(enemy) != nullptr)
        world.frameEnd.put(
            enemy, AbsorbTag{.Target = field.CenterPos, .Speed = field.Speed, .DestroyDelay = field.Interval + 0.1f});
  });
}

void CreatureAbsorbSystem::run(World& world) {
  const float dt = FrameDelta(world);
  world.each<AbsorbTag, CreatureProperties, LocalTransform>(
      [&](Entity entity, AbsorbTag& pull, const CreatureProperties& creature, LocalTransform& transform) {
        if (creature.InDead || BuffHelper::HasRow(world, entity, ::BuffType::Invincible))
          return world.setEnabled<AbsorbTag>(entity, false);
        // A DestroyDelay of 0 or less has no time limit. Such a pull lasts until the creature
        // dies, becomes invincible or something else ends it.
        if (pull.DestroyDelay > 0) {
          pull.Timer += dt;
          const float factor = BuffHelper::GetBuffResult(world, entity, ::BuffType::AbsorbTimeFactor).AddFactor;
          if (pull.Timer > BuffHelper::CalcFactor(pull.DestroyDelay, factor))
            world.setEnabled<AbsorbTag>(entity, false);
        }
        const MonsterProperties* const monster = world.get<MonsterProperties>(entity);
        // Checked after the timer, so the pull also expires on monsters that cannot be moved.
        if (monster != nullptr && !CreatureHelper::IsDynamicMonster(monster->CollisionType)) return;
        transform.position += MathHelper::GetForward(pull.Target, transform.position) * (pull.Speed * dt);
      });
}

} // namespace Combat
