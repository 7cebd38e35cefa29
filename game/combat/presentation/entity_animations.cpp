// Animations of effects and bullets: follow a target, rotate, grow, stretch, swing.
#include "engine/base/maths.h"
#include "engine/ecs/transform.h"
#include "game/combat/presentation/systems.h"
#include "game/combat/presentation/views.h"
#include "game/combat/world/battle.h"
#include "game/combat/world/creature.h"
#include "game/shell/math_helper.h"

namespace Combat {
namespace {

bool monstersPaused(World& world) { return world.singleton<GlobalMonsterPause>()->InMonsterPause; }

// False for an effect without a link or with a link to something that isn't a creature, so a beam
// of that kind keeps growing during the pause.
bool belongsToMonster(World& world, Entity effect) {
  const EffectLinkTag* link = world.get<EffectLinkTag>(effect);
  const CreatureProperties* creature = link ? world.get<CreatureProperties>(link->Link) : nullptr;
  return creature && creature->AtkValue.Team == ETeamId::Monster;
}

// Returns a rotation about a local axis.
quat turnAbout(vec3 axis, float degrees) {
  // A rotation quaternion holds half the angle: 90 degrees give a cosine of 0.707 and 0.707 along
  // the axis, which must have length 1.
  const float halfAngle = degrees * kToRadians * 0.5f;
  return quat(cosine(halfAngle), axis * sine(halfAngle));
}

} // namespace

void AnimationEntityFollow::run(World& world) {
  const float delta = FrameDelta(world);
  world.each<EntityFollowAnimation, LocalTransform>(
      [&](const EntityFollowAnimation& follow, LocalTransform& transform) {
        // The direction is normalised, so Speed is in units per second whatever the distance.
        // Without a target transform the entity stays where it is.
        if (const WorldTransform* target = world.get<WorldTransform>(follow.Target))
          transform.position += normalizeOrZero(target->position - transform.position) * follow.Speed * delta;
      });
}

void AnimationEntityRotate::run(World& world) {
  const float delta = FrameDelta(world);
  world.each<EntityRotateAnimation, LocalTransform>([&](const EntityRotateAnimation& spin, LocalTransform& transform) {
    const vec3 angles = spin.Speed * delta;
    // Multiplying from the right turns about the entity's own axes: first z, then the already
    // turned y, then x. Speed is in degrees per second.
    transform.rotation = transform.rotation * turnAbout({0, 0, 1}, angles.z) * turnAbout({0, 1, 0}, angles.y) *
                         turnAbout({1, 0, 0}, angles.x);
  });
}

void AnimationEntityScale::run(World& world) {
  const float delta = FrameDelta(world);
  world.each<EntityScaleAnimation, LocalTransform>(
      [&](Entity entity, EntityScaleAnimation& growth, LocalTransform& transform) {
        // Checked before the timer advances, so a Timer and MaxTime of 0 leave here before the
        // division below.
        if (growth.Timer >= growth.MaxTime) return world.frameEnd.drop<EntityScaleAnimation>(entity);
        growth.Timer += delta;
        // With Timer 0.5, MaxTime 2, ScaleMultiple 3 and OriginScale 1, the scale is 0.75.
        transform.scale = growth.Timer / growth.MaxTime * growth.ScaleMultiple * growth.OriginScale;
      });
}

// Stretches a beam: one end stays at StartPos, the other reaches the target after NeedTime.
void AnimationEntityStretch::run(World& world) {
  const float delta = FrameDelta(world);
  const bool paused = monstersPaused(world);
  world.each<EntityStretchAnimation, LocalTransform, MatOffsetTile>(
      [&](Entity entity, EntityStretchAnimation& beam, LocalTransform& transform, MatOffsetTile& tiling) {
        if (beam.CurTime > beam.NeedTime || (paused && belongsToMonster(world, entity))) return;
        const WorldTransform* target = world.get<WorldTransform>(beam.TargetEntity);
        const vec3 offset = (target ? target->position : beam.TargetPos) - beam.StartPos,
                   direction = normalizeOrZero(offset);
        // At a distance of 10, a NeedTime of 0.5 and frames of 0.05 seconds, a frame adds 1, so
        // ten frames cover the distance. The position is the beam's centre and therefore advances
        // by half of that.
        const float growth = delta * glm::length(offset) / beam.NeedTime;
        transform.scale += growth;
        beam.AddedDist += growth * 0.5f;
        beam.CurTime += delta;
        transform.position = beam.StartPos + direction * beam.AddedDist;
        transform.rotation = MathHelper::GetQuaternionByForward(direction);
        // A length of 6 and a width of 2 give 3 repeats and an offset of -1. Offset plus half of
        // Tile stays 0.5, so the pattern grows evenly from the middle.
        const float repeats = transform.scale / beam.Width;
        tiling.Offset = {0.5f - repeats * 0.5f, 0};
        tiling.Tile = {repeats, 1};
      });
}

// Rotates an entity around a pivot that is Radius units below its centre, seen in the entity's own orientation.
void AnimationRotateSystem::run(World& world) {
  const float delta = FrameDelta(world);
  const bool paused = monstersPaused(world);
  world.each<AnimationRotateComponent, LocalTransform>(
      [&](const AnimationRotateComponent& swing, LocalTransform& transform) {
        if (paused && swing.WithMonsterPause) return;
        // The pivot is position - up * Radius. It stays fixed if the centre moves by the change of
        // the up vector times Radius, so the old vector has to be taken before the rotation
        // changes.
        const vec3 up(0, 1, 0), before = transform.rotation * up;
        transform.rotation = MathHelper::RotateQuaternion(transform.rotation, swing.Speed * delta);
        transform.position += (transform.rotation * up - before) * swing.Radius;
      });
}

} // namespace Combat
