// Systems that compare each entity with the values last sent to its view, and record the differences.
#include "engine/ecs/transform.h"
#include "game/combat/actors/bullets.h"
#include "game/combat/actors/guns.h"
#include "game/combat/hero/drops.h"
#include "game/combat/hero/hero.h"
#include "game/combat/monsters/monsters.h"
#include "game/combat/presentation/systems.h"
#include "game/combat/presentation/view_manager.h"
#include "game/combat/world/creature.h"
#include "game/shell/math_helper.h"

#include <algorithm>
#include <cmath>

namespace Combat {
namespace {

using MathHelper::floatNotEqual;

// Picks the base z of an entity's layer. A larger z lies further back, so drops (0.2) are under
// creatures (0) and bars (-0.4) are in front of everything else. An entity without an EntityType
// counts as a creature. The closest layers are 0.1 apart, which limits the offset that
// GetViewTransform may add.
float depthOf(const EntityType* type) {
  switch (type ? type->Value : EEntityType::Creature) {
  case EEntityType::Doodad:
  case EEntityType::DropItem: return 0.2f;
  case EEntityType::Effect:
  case EEntityType::Bullet: return -0.2f;
  case EEntityType::DamageNumber: return -0.3f;
  case EEntityType::Map: return 60; // behind everything that the scene's templates place on the ground
  case EEntityType::ProgressBar: return -0.4f;
  default: return 0;
  }
}

} // namespace

// Walks up the parents recursively and composes the transforms on the way back, so a child moves,
// turns and scales with its parent. The entity must have a LocalTransform. A parent that has none
// is ignored, and the entity is then placed like one without a parent.
WorldTransform GetViewTransform(World& world, Entity entity) {
  const LocalTransform& localTransform = *world.get<LocalTransform>(entity);
  const Parent* parent = world.get<Parent>(entity);
  if (parent && world.get<LocalTransform>(parent->entity)) {
    const WorldTransform parentTransform = GetViewTransform(world, parent->entity);
    WorldTransform transform = compose(parentTransform, localTransform);
    // Depths are simply added, so the parent's scale and rotation can't push a child into another
    // layer. With a parent at 0.012, a local z of -0.1 gives -0.088. The child's own EntityType
    // plays no part.
    transform.position.z = parentTransform.position.z + localTransform.position.z;
    return transform;
  }
  WorldTransform transform = compose({}, localTransform);
  vec3& position = transform.position;
  // Replaces the local z of an entity without a parent. Within a layer, a larger y lies further
  // back, and x separates entities at the same height: y = 10 and x = 4 add 0.01 + 0.002 = 0.012.
  // The remainders keep the offset below 0.075 in either direction, less than the gap between
  // layers.
  position.z = depthOf(world.get<EntityType>(entity)) + std::fmod(position.y, 50.0f) / 1000 +
               std::fmod(position.x, 50.0f) / 2000;
  return transform;
}

namespace {

// Not a valid rotation, so it can't be mistaken for one that an entity really has.
constexpr quat kKeepRotation{0, 0, 0, 0};
constexpr float kMaxTint = 0.7f; // a flashing monster has to stay recognisable

void sendTransform(ViewObjectMgr& manager, HybridTransform& viewState, vec3 position, vec3 scale,
                   quat rotation = kKeepRotation) {
  // The comparison is exact, and a change in one of the three values sends all of them. The values
  // recorded here are what the next run compares with, so an entity at rest adds nothing to the
  // queue.
  if (position == viewState.Pos_Prev && scale == viewState.Scale_Prev && rotation == viewState.Rotation_Prev) return;
  viewState.Pos_Prev = position;
  viewState.Scale_Prev = scale;
  viewState.Rotation_Prev = rotation;
  manager.Transform.push_back({viewState.View, position, scale, rotation});
}

// `lastSent` changes only when a value is recorded. Steps too small for floatNotEqual are
// therefore measured against the old value and add up until they count as a difference.
void sendNumber(ViewObjectMgr& manager, const HybridTransform& viewState, Prop property, float value, float& lastSent) {
  if (!floatNotEqual(value, lastSent)) return;
  lastSent = value;
  manager.Material.push_back({viewState.View, property, {value, 0, 0, 0}});
}

void sendPair(ViewObjectMgr& manager, const HybridTransform& viewState, Prop property, vec2 value, vec2& lastSent) {
  if (value == lastSent) return;
  lastSent = value;
  manager.Material.push_back({viewState.View, property, vec4(value, 0, 0)});
}

// Flips a view through a negative x scale. Turning round is thus a change of scale, which
// sendTransform notices without a separate flag.
vec3 mirrored(vec3 scale, bool left) { return left ? vec3(-scale.x, scale.y, scale.z) : scale; }

// The counts belong to the gun, but the last sent ones are kept at the hero. After a change of
// gun, the new counts are compared with those on display and sent only if they differ.
void sendClip(World& world, ViewObjectMgr& manager, const HybridTransform& viewState, PlayerProperties& hero,
              Entity gunEntity) {
  const GunProperties* gun = world.get<GunProperties>(gunEntity);
  if (!gun || (gun->CurrClip == hero.Clip_Prev && gun->MaxClip == hero.MaxClip_Prev)) return;
  hero.Clip_Prev = gun->CurrClip;
  hero.MaxClip_Prev = gun->MaxClip;
  manager.Event.push_back(
      {viewState.View,
       {EHybridEvent::UpdateClip, static_cast<float>(gun->CurrClip), static_cast<float>(gun->MaxClip)}});
}

// Sends the positions of entities that neither rotate nor flip.
template<class Kind> void sendPositions(World& world) {
  ViewObjectMgr& manager = *world.singleton<ViewObjectMgr>();
  world.each<HybridTransform, Kind, LocalTransform>([&](Entity entity, HybridTransform& viewState, const auto&...) {
    // Recording a change now would also update the _Prev values, and a view assigned later would
    // miss that state.
    if (viewState.View == View()) return;
    const WorldTransform transform = GetViewTransform(world, entity);
    sendTransform(manager, viewState, transform.position, transform.scale * viewState.TemplateScale);
  });
}

} // namespace

void HybridPlayerSystem::run(World& world) {
  ViewObjectMgr& manager = *world.singleton<ViewObjectMgr>();
  world.each<PlayerProperties, CreatureProperties, LocalTransform, HybridTransform>(
      [&](Entity entity, PlayerProperties& hero, CreatureProperties& creature, const LocalTransform& transform,
          HybridTransform& viewState) {
        // The _Prev values stay as they are during death, so whatever has changed by then is sent
        // once InDead is false again.
        if (creature.InDead) return;
        sendTransform(manager, viewState, GetViewTransform(world, entity).position,
                      transform.scale * viewState.TemplateScale);
        if (creature.InMove != creature.InMove_Prev || creature.FaceForward != creature.FaceForward_Prev ||
            floatNotEqual(creature.MoveSpeedResult, creature.MoveSpeed_Prev)) {
          creature.InMove_Prev = creature.InMove;
          creature.MoveSpeed_Prev = creature.MoveSpeedResult;
          creature.FaceForward_Prev = creature.FaceForward;
          manager.Move.push_back({viewState.View, creature.FaceForward, creature.MoveSpeedResult, creature.InMove});
        }
        sendClip(world, manager, viewState, hero, creature.EquipGun);
      });
}

void HybridMonsterSystem::run(World& world) {
  ViewObjectMgr& manager = *world.singleton<ViewObjectMgr>();
  world.each<MonsterHitData, LocalTransform, CreatureProperties, MatCommon, MatBlend, HybridTransform>(
      [&](Entity entity, const MonsterHitData& hit, const LocalTransform& transform, CreatureProperties& creature,
          MatCommon& material, MatBlend& blend, HybridTransform& viewState) {
        // The speed of a summon that circles its master is in turns a second, so its run animation needs a factor.
        const float speed = creature.MoveSpeedResult * (creature.bRoundMove ? 10.0f : 1.0f);
        if (creature.InMove != creature.InMove_Prev || floatNotEqual(speed, creature.MoveSpeed_Prev)) {
          creature.InMove_Prev = creature.InMove;
          creature.MoveSpeed_Prev = speed;
          // The direction is left at zero because monsters have no view for each direction: they
          // are mirrored through their scale below.
          manager.Move.push_back({viewState.View, vec3(0), speed, creature.InMove});
        }
        sendNumber(manager, viewState, Prop::FpsFactor, material.FpsFactor, material.FpsFactor_Prev);
        if (blend.Color != blend.Color_Prev) {
          blend.Color_Prev = blend.Color;
          manager.Material.push_back({viewState.View, Prop::BlendColor, blend.Color});
        }
        // A hit is less visible on a larger monster. The tint of a frozen monster doesn't depend on its size.
        const float sizeFactor = std::max(transform.scale, 1.0f), tint = blend.Value * kMaxTint;
        // With a blend value of 1 and a scale of 2, a hit gives 0.7 / 2 = 0.35, but a frozen
        // monster gets the full 0.7. Value_Prev holds this result and not blend.Value, so freezing
        // alone is enough to send a new opacity.
        sendNumber(manager, viewState, Prop::BlendOpacity, creature.InFreeze ? tint : tint / sizeFactor,
                   blend.Value_Prev);
        // Only the deviation from 1 is divided: a hit scale of 1.4 on a monster of scale 2 becomes
        // 1.2. A dead monster isn't deformed.
        const vec3 squash = creature.InDead ? vec3(1) : vec3(1) + (hit.ResultLocalScale - vec3(1)) / sizeFactor;
        const vec3 scale = squash * (transform.scale * viewState.TemplateScale);
        sendTransform(manager, viewState, GetViewTransform(world, entity).position + hit.ResultLocalPos,
                      mirrored(scale, material.InLeft));
      });
}

void HybridBulletSystem::run(World& world) {
  ViewObjectMgr& manager = *world.singleton<ViewObjectMgr>();
  world.each<HybridTransform, BulletProperties, LocalTransform>(
      [&](Entity bullet, HybridTransform& viewState, const BulletProperties&, const LocalTransform& transform) {
        if (viewState.View == View()) return;
        // MatCommon is looked up here instead of in the query, so that bullets without it are
        // displayed too. They are never mirrored.
        const MatCommon* material = world.get<MatCommon>(bullet);
        sendTransform(manager, viewState, GetViewTransform(world, bullet).position,
                      mirrored(transform.scale * viewState.TemplateScale, material != nullptr && material->InLeft),
                      transform.rotation);
      });
}

void HybridEffectSystem::run(World& world) {
  ViewObjectMgr& manager = *world.singleton<ViewObjectMgr>();
  world.each<HybridTransform, MatCommon, MatOffsetTile, LocalTransform>(
      [&](Entity effect, HybridTransform& viewState, const MatCommon& material, MatOffsetTile& tiling,
          const LocalTransform&) {
        if (viewState.View == View()) return;
        sendPair(manager, viewState, Prop::Offset, tiling.Offset, tiling.Offset_Prev);
        sendPair(manager, viewState, Prop::Tiling, tiling.Tile, tiling.Tile_Prev);
        const WorldTransform transform = GetViewTransform(world, effect);
        vec3 scale = transform.scale * viewState.TemplateScale;
        // A positive ScaleY is the final height and replaces the product of entity and template
        // scale. Zero keeps the product.
        if (material.ScaleY > 0) scale.y = material.ScaleY;
        sendTransform(manager, viewState, transform.position, mirrored(scale, material.InLeft), transform.rotation);
      });
}

void HybridDoodadSystem::run(World& world) { sendPositions<DoodadProperties>(world); }
void HybridDropItemSystem::run(World& world) { sendPositions<DropItemFlyTag>(world); } // items on the ground don't move

void HybridDamageNumberSystem::run(World& world) {
  ViewObjectMgr& manager = *world.singleton<ViewObjectMgr>();
  world.each<HybridTransform, DamageNumberChildTag, Parent>(
      [&](Entity glyph, HybridTransform& viewState, const Parent& parent) {
        if (viewState.View == View()) return;
        const WorldTransform transform = GetViewTransform(world, glyph);
        // The glyphs are children of the number, which holds the state they share. Its offset
        // moves all of them together and leaves their depth alone.
        const DamageNumberProperties* number = world.get<DamageNumberProperties>(parent.entity);
        if (!number) return;
        // A hidden number shrinks to nothing but keeps its views, so it can reappear without
        // requesting new ones.
        const float scale = number->Hidden ? 0 : transform.scale;
        sendTransform(manager, viewState, transform.position + vec3(number->DisplayOffset, 0),
                      scale * viewState.TemplateScale);
      });
}

void HybridProgressBarSystem::run(World& world) {
  ViewObjectMgr& manager = *world.singleton<ViewObjectMgr>();
  world.each<MatProgressFill, HybridTransform>([&](MatProgressFill& fill, HybridTransform& viewState) {
    sendNumber(manager, viewState, Prop::FillRate, fill.Value, fill.Value_Prev);
  });
  // MatProgressFill also serves as the component that selects the bars here.
  sendPositions<MatProgressFill>(world);
}

// Forwards events first and then handles removed entities, so the last events of an entity are
// recorded before its view is given up.
void HybridCommonSystem::run(World& world) {
  ViewObjectMgr& manager = *world.singleton<ViewObjectMgr>();
  world.each<List<HybridEvent>, HybridTransform>(
      [&](Entity entity, List<HybridEvent>& events, const HybridTransform& viewState) {
        for (const HybridEvent& event : events) {
          if (viewState.View) manager.Event.push_back({viewState.View, event});
          // Without a view there is no death animation to wait for.
          else if (event.Event == EHybridEvent::Dead) world.setEnabled<MonsterBeforeDestroy>(entity, true);
        }
        // The events have been copied into the queue. Left in the list, they would be sent again
        // when the next event enables it.
        events.clear();
        world.setEnabled<List<HybridEvent>>(entity, false); // disabled until the next event
      });
  // An entity that has lost its WorldTransform but still has a HybridTransform has been destroyed.
  // The remaining component is what still leads to its view.
  world.each<HybridTransform, Not<WorldTransform>>([&](Entity entity, const HybridTransform& viewState) {
    manager.RemovedViews.push_back(viewState.View);
    // The view is queued first, because this component holds the reference to it. Dropping waits
    // until the end of the frame, so the entities aren't changed while the loop visits them.
    world.frameEnd.drop<HybridTransform>(entity);
  });
}

} // namespace Combat
