// Creates the views of new entities. A view is the node tree that displays an entity.
#include "engine/base/frame_memory.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/ecs/transform.h"
#include "game/combat/presentation/fight.h"
#include "game/combat/presentation/monster_controller.h"
#include "game/combat/presentation/player_controller.h"
#include "game/combat/presentation/res_pool.h"
#include "game/combat/presentation/systems.h"
#include "game/combat/presentation/view_manager.h"
#include "game/combat/world/singletons.h"
#include "game/shell/battle_tables.h"

namespace Combat {
namespace {

constexpr float kReducedAlpha = 0.2f;

View heroView(const HybridLinkTag& link) {
  const CharacterDeploy* row = CharacterDeploy::GetDeploy(link.Id);
  const auto hero = ResPool::TryGet<PlayerController>(row ? row->ResId : 0);
  if (!hero) return {};
  // Heroes without IsLocal get neither a HUD nor a light, so the controller has to cope with null
  // for both.
  if (link.IsLocal) {
    hero->CreateHud();
    hero->CreateLight();
  }
  hero->AddGun(link.Id2);
  return hero;
}

// Id is the resource itself here, while heroes and map pieces look theirs up in a table row. An
// FpsStart or Outline of 0 leaves the view as the pool returned it.
View monsterView(const HybridLinkTag& link) {
  const auto monster = ResPool::TryGet<MonsterController>(link.Id);
  if (!monster) return {};
  if (link.FpsStart > 0) monster->SetFpsStart(link.FpsStart);
  if (link.Outline > 0) monster->ApplyOutline(link.Outline, link.Color);
  return monster;
}

View effectView(const HybridLinkTag& link) {
  const auto effect = ResPool::TryGet<EffectController>(link.Id);
  if (effect && link.FpsStart > 0) effect->SetFpsStart(link.FpsStart);
  return effect;
}

View glyphView(const HybridLinkTag& link) {
  const auto glyph = ResPool::TryGet<DamageNumberChild>(link.Id);
  if (glyph) glyph->Init(link.Tile, link.Color);
  return glyph;
}

View mapPieceView(const HybridLinkTag& link) {
  const MapDeploy* row = MapDeploy::GetDeploy(link.Id);
  if (row) return ResPool::TryGet<HybridBridge>(row->ResId);
  log(Log::Error, formatText("Scene {0} uses map piece {1}, which has no row", link.Id2, link.Id));
  return {};
}

View viewFor(const HybridLinkTag& link) {
  if (!Fight::ShowAllViews && link.Type != HybridType::Player && link.Type != HybridType::Monster) return {};
  switch (link.Type) {
  case HybridType::Player: return heroView(link);
  case HybridType::Monster: return monsterView(link);
  case HybridType::Map: return mapPieceView(link);
  case HybridType::DamageNumber: return glyphView(link);
  case HybridType::ProgressBar: return ResPool::TryGet<ProgressBarController>(link.Id);
  case HybridType::Effects:
  case HybridType::DropItem:
  case HybridType::Bullet: return effectView(link);
  default: return ResPool::TryGet<HybridBridge>(link.Id);
  }
}

// Heroes and progress bars stay opaque even if the tag allows fading.
bool mayFade(const HybridLinkTag& link) {
  return link.AllowAlpha && link.Type != HybridType::Player && link.Type != HybridType::ProgressBar;
}

HybridTransform linkView(World& world, Entity entity, const HybridLinkTag& link) {
  HybridTransform viewState{.View = viewFor(link)};
  const View& view = viewState.View;
  // The caller stores this empty state too, so the entity counts as linked.
  if (!view) return viewState;
  view->World = &world;
  view->Entity = entity;
  const Node node = view->node;
  // Must be read before link.Scale is applied to the node. With a template scale of 2 and a
  // link.Scale of 1.5, the node starts at 3; TemplateScale becomes 3 for a hero and stays 2 for
  // other types.
  viewState.TemplateScale = node.localScale();
  // A hero's size comes from its table row (link.Scale), not from the entity's transform. TemplateScale has to include
  // it, because later updates set the node's scale to the transform's scale multiplied by TemplateScale.
  if (link.Type == HybridType::Player) viewState.TemplateScale *= link.Scale;
  node.setLocalScale(node.localScale() * link.Scale);
  node.setLocalPosition(GetViewTransform(world, entity).position);
  if (mayFade(link) && world.singleton<SettingData>()->EffectAlpha) view->SetAlpha(kReducedAlpha);
  // Comes last, so that the view finds its entity, scale and position already set.
  view->OnLinked();
  return viewState;
}

} // namespace

// Turns each HybridLinkTag into a HybridTransform and drops the tag, so an entity is handled once
// per tag. The entities are collected first, because put and drop change the components that the
// iteration goes over.
void HybridLinkSystem::run(World& world) {
  FrameList<Entity> newEntities;
  world.each<HybridLinkTag, LocalTransform>(
      [&](Entity entity, const HybridLinkTag&, const LocalTransform&) { newEntities.push(entity); });
  constexpr int kMaxNewEffects = 300; // new effects per frame; the others get no view
  int newEffects = 0;
  for (const Entity entity : newEntities) {
    // Copied, because the tag is still needed while put changes the entity's components.
    const HybridLinkTag link = *world.get<HybridLinkTag>(entity);
    if (const HybridTransform* oldState = world.get<HybridTransform>(entity); oldState && oldState->View)
      world.singleton<ViewObjectMgr>()->RemovedViews.push_back(oldState->View); // the new view replaces it
    // Other types don't raise the counter, because the condition stops before it. The 301st effect
    // of a frame gets an empty HybridTransform and isn't tried again, as its tag is dropped too.
    const bool hasView = link.Type != HybridType::Effects || ++newEffects <= kMaxNewEffects;
    world.put(entity, hasView ? linkView(world, entity, link) : HybridTransform{});
    world.drop<HybridLinkTag>(entity);
  }
}

} // namespace Combat
