// Removes effects when they end, and flips them together with their creature.
#include "engine/ecs/transform.h"
#include "game/combat/presentation/systems.h"
#include "game/combat/presentation/views.h"
#include "game/combat/world/battle.h"
#include "game/combat/world/creature.h"

namespace Combat {

// Flips the material while the parent creature moves to the left. An x of -0.2 gives true; 0, as
// in straight vertical movement, gives false. If the parent has no creature properties, the old
// value stays.
void EffectAutoForwardSystem::run(World& world) {
  world.each<EffectAutoForward, Parent, MatCommon>([&](const Parent& parent, MatCommon& material) {
    if (const auto* creature = world.get<CreatureProperties>(parent.entity))
      material.InLeft = creature->MoveForward.x < 0;
  });
}

void EffectDelayDestroySystem::run(World& world) {
  const bool monstersPaused = world.singleton<GlobalMonsterPause>()->InMonsterPause;
  const float delta = FrameDelta(world);
  world.each<EffectDelayDestroy>([&](Entity effect, EffectDelayDestroy& lifetime) {
    const EffectLinkTag* link = world.get<EffectLinkTag>(effect);
    const CreatureProperties* owner = link ? world.get<CreatureProperties>(link->Link) : nullptr;
    // The return skips this one effect, so a monster's effect doesn't age during the pause.
    // Effects without a linked creature go on ageing.
    if (monstersPaused && owner && owner->AtkValue.Team == ETeamId::Monster) return;
    lifetime.AliveTime += delta;
    // With a DelayDestroy of 0 or less, the age still counts up but doesn't remove the effect.
    if (lifetime.DelayDestroy > 0 && lifetime.AliveTime >= lifetime.DelayDestroy) RequestDestroy(world, effect);
  });
}

void EffectLinkSystem::run(World& world) {
  world.each<EffectLinkTag>([&](Entity effect, const EffectLinkTag& link) {
    const CreatureProperties* creature = world.get<CreatureProperties>(link.Link);
    // A linked entity that isn't a creature keeps its effect for as long as it has a transform.
    if (!world.get<LocalTransform>(link.Link) || (creature && creature->InDead)) RequestDestroy(world, effect);
  });
}

namespace {

// Destroys the child effect with this id. Returns false if there is none.
bool destroyEffect(World& world, const Children& children, uint32_t uid) {
  for (std::size_t i = children.size(); i-- > 0;) {
    const EffectProperties* effect = world.get<EffectProperties>(children[i]);
    // Children already waiting for destruction are skipped, so two requests with the same id in
    // one run remove two different effects.
    if (!effect || effect->Uid != uid || world.pendingDestroy(children[i])) continue;
    RequestDestroy(world, children[i]);
    return true;
  }
  return false;
}

} // namespace

void EffectDestroyByUidSystem::run(World& world) {
  world.each<List<DestroyEffectChild>>([&](Entity entity, List<DestroyEffectChild>& requests) {
    const Children* children = world.get<Children>(entity);
    // Counting down keeps the indices of the unvisited requests valid when removeAt takes one out.
    for (std::size_t i = requests.size(); i-- > 0;) {
      DestroyEffectChild& request = requests[i];
      // An id of 0 is dropped at once. For other ids the request stays while the counter goes 1,
      // 2, 3; the fourth miss drops it.
      const bool found = request.Uid != 0 && children && destroyEffect(world, *children, request.Uid);
      // The effect may not exist yet. If it doesn't appear within 3 frames, the request is dropped.
      if (found || request.Uid == 0 || ++request.MissedFrames > 3) requests.removeAt(i);
    }
    if (requests.empty()) world.setEnabled<List<DestroyEffectChild>>(entity, false);
  });
}

} // namespace Combat
