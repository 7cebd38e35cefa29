// Creates effects, such as hits, auras, beams and muzzle flashes.
#include "engine/ecs/transform.h"
#include "game/combat/world/battle.h"
#include "game/combat/world/cache_helper.h"
#include "game/combat/world/factory_helper.h"
#include "game/combat/world/systems.h"
#include "game/shell/math_helper.h"

namespace Combat {
namespace {

constexpr int kMaxRecentEffects = 50;

// Takes 10 from the count once per interval. The timer restarts at 0 and the excess is lost, so a
// long frame lowers the count only once. The count never falls below 0.
void decreaseCount(int& recentEffects, float& timer, float interval, float delta) {
  timer += delta;
  if (timer < interval) return;
  timer = 0;
  recentEffects = std::max(recentEffects - 10, 0);
}

// Returns true if too many effects of the group were created recently. Otherwise counts a new effect and returns false.
bool isOverLimit(SettingData& setting, int group) {
  // Effects outside groups 1 and 2 are neither limited nor counted.
  if (group != 1 && group != 2) return false;
  int& recentEffects = group == 1 ? setting.LimitGroup1 : setting.LimitGroup2;
  // At a count of 50 an effect still passes and raises it to 51; from then on the group is blocked
  // until decreaseCount lowers the count. The comma operator counts the effect and then yields
  // false.
  return recentEffects > kMaxRecentEffects || (++recentEffects, false);
}

// Returns whether the effect's removal was requested before the effect was created. Deletes that removal request.
bool wasCancelled(World& world, const EffectCreateBuffer& request) {
  List<DestroyEffectChild>* removals = world.get<List<DestroyEffectChild>>(request.Parent);
  // A Uid of 0 marks an effect that cannot be cancelled by id.
  if (!removals || request.Uid == 0) return false;
  for (std::size_t i = 0; i < removals->size(); ++i)
    if ((*removals)[i].Uid == request.Uid) {
      // Returning right after the removal keeps the loop from using shifted indices, and one
      // removal request cancels just one effect.
      removals->removeAt(i);
      // The list is switched off once it is empty, and stays on while other removals wait.
      world.setEnabled<List<DestroyEffectChild>>(request.Parent, !removals->empty());
      return true;
    }
  return false;
}

bool isWanted(World& world, const EffectCreateBuffer& request) {
  if (request.ResourceId <= 0) return false;
  // An effect without a parent needs none of the checks below, which all concern the parent.
  if (!request.Parent) return true;
  if (request.IsLoop && world.pendingDestroy(request.Parent)) return false; // the looped effect would never be removed
  const CreatureProperties* parent = world.get<CreatureProperties>(request.Parent);
  // wasCancelled has to come last, because it deletes the removal request it finds. It may run
  // only if nothing else already rules the effect out.
  return world.get<LocalTransform>(request.Parent) && !(parent && parent->InDead) && !wasCancelled(world, request);
}

LocalTransform transformOf(World& world, const EffectCreateBuffer& request, float scale) {
  const LocalTransform* parent = world.get<LocalTransform>(request.Parent);
  if (!parent) return {request.Pos, scale, request.Rotation};
  // Below a parent the transform is local: the effect sits at a fixed offset, and the requested
  // position and rotation are not used.
  LocalTransform transform{{0, 0, -1}, scale};
  const CreatureProperties* creature = world.get<CreatureProperties>(request.Parent);
  // The effect faces against the direction of movement, and only if the parent is a creature.
  if (request.RotByParentMove && creature)
    transform.rotation = MathHelper::GetQuaternionByForward(-creature->MoveForward);
  // Cancels the parent's scale, which would otherwise multiply the effect's: 2 under a parent of
  // 0.5 becomes 4.
  if (request.IgnoreParentScale && parent->scale > 0) transform.scale /= parent->scale;
  return transform;
}

// The animations are independent, so an effect can have several at once. The scale passed in is
// the final one from transformOf, so a scale animation starts at the size the effect already has.
void addAnimations(CommandBuffer& changes, Entity effect, const EffectCreateBuffer& request, float scale) {
  if (request.ScaleAni.Enable)
    changes.put(effect, EntityScaleAnimation{scale, request.ScaleAni.ScaleMultiple, request.ScaleAni.UseTime});
  if (request.FollowData.Enable)
    changes.put(effect, EntityFollowAnimation{request.FollowData.FollowEntity, request.FollowData.FollowSpeed});
  if (const AnimationStretchData& stretch = request.StretchData; stretch.Enable)
    changes.put(effect, EntityStretchAnimation{stretch.TargetEntity, stretch.TargetPos, stretch.StartPos, stretch.Time,
                                               stretch.Width});
  if (const AnimationRotateData& rotate = request.RotateData; rotate.Enable)
    changes.put(effect, AnimationRotateComponent{rotate.Speed, rotate.Radius, rotate.WithMonsterPause});
}

} // namespace

// Creates the effect without asking isOverLimit or isWanted. Those checks belong to
// FactoryEffectSystem::run, so direct callers such as CreateCharacter bypass them.
Entity FactoryHelper::CreateEffects(World& world, const EffectCreateBuffer& request) {
  const ResourceConfig* resource = CacheHelper::GetResourceConfig(world, request.ResourceId);
  if (!resource) return {};
  // A scale that is not positive counts as 1.
  const float factor = request.Scale > 0 ? request.Scale : 1;
  const LocalTransform transform = transformOf(world, request, resource->Scale * factor);
  CommandBuffer& changes = world.initEnd;

  const Entity effect = changes.create(world.singleton<GlobalTemplates>()->Effect);
  changes.put(effect, transform);
  changes.put(effect, EffectProperties{resource->Id, request.Uid});
  changes.put(effect,
              MatCommon{.InLeft = request.FlipToLeft, .FpsFactor = 1, .ScaleY = request.Length * request.Scale});
  // A link to an entity without a transform is left out.
  if (world.get<LocalTransform>(request.Link)) changes.put(effect, EffectLinkTag{request.Link});
  // A set delay applies to looped effects too. Without one, a looped effect gets no time limit and
  // must be removed by other means, while any other effect lasts 1.
  if (request.DelayDestroy > 0 || !request.IsLoop)
    changes.put(effect, EffectDelayDestroy{request.DelayDestroy > 0 ? request.DelayDestroy : 1});
  // The condition must match the one in transformOf: a local transform without attaching would
  // place the effect near the world's origin.
  if (world.get<LocalTransform>(request.Parent)) {
    changes.attach(effect, request.Parent);
    if (request.AutoFlip) changes.put(effect, EffectAutoForward{});
  }
  addAnimations(changes, effect, request, transform.scale);
  changes.put(effect, HybridLinkTag{.Id = resource->Id, .Type = HybridType::Effects, .Scale = transform.scale});
  return effect;
}

// Removes the direct children that are effects, looped or not, unlike RemoveAllDoodad, which
// spares those with a time limit.
void FactoryHelper::RemoveAllEffect(World& world, Entity creature) {
  const Children* children = world.get<Children>(creature);
  if (!children) return;
  for (const Entity child : *children)
    if (world.get<EffectProperties>(child)) RequestDestroy(world, child);
}

void FactoryEffectSystem::run(World& world) {
  SettingData& setting = *world.singleton<SettingData>();
  // The counts are lowered before the requests are handled, so this frame's effects can use the
  // freed room. Group 1 loses 10 every 0.1 and group 2 only every 0.2, so group 2 allows about
  // half the rate.
  decreaseCount(setting.LimitGroup1, setting.Group1Timer, 0.1f, FrameDelta(world));
  decreaseCount(setting.LimitGroup2, setting.Group2Timer, 0.2f, FrameDelta(world));
  List<EffectCreateBuffer>& requests = *world.get<List<EffectCreateBuffer>>(GlobalEntity(world));
  for (const EffectCreateBuffer& request : requests)
    if (!isOverLimit(setting, request.LimitGroup) && isWanted(world, request))
      FactoryHelper::CreateEffects(world, request);
  // Refused effects are dropped, not postponed, so a backlog cannot build up.
  requests.clear();
}

} // namespace Combat
