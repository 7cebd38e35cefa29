// World transforms are composed part by part, because a matrix with scale 0 would lose the rotation.
#include "engine/ecs/transform.h"

#include "engine/ecs/world.h"

namespace engine {
namespace {

quat orIdentity(quat rotation) { return rotation == quat(0, 0, 0, 0) ? quat(1, 0, 0, 0) : rotation; }
WorldTransform rootTransform(const LocalTransform& local) {
  return {local.position, local.scale, orIdentity(local.rotation)};
}

WorldTransform worldTransform(World& world, Entity entity, const LocalTransform& local) {
  if (const Parent* const parent = world.get<Parent>(entity))
    if (const LocalTransform* const parentLocal = world.get<LocalTransform>(parent->entity))
      return compose(worldTransform(world, parent->entity, *parentLocal), local);
  return rootTransform(local);
}

} // namespace

WorldTransform compose(const WorldTransform& parent, const LocalTransform& local) {
  return {parent.position + parent.rotation * (parent.scale * local.position), parent.scale * local.scale,
          parent.rotation * orIdentity(local.rotation)};
}

void updateTransforms(World& world) {
  world.each<WorldTransform, LocalTransform, Not<Parent>>(
      [](WorldTransform& transform, const LocalTransform& local) { transform = rootTransform(local); });
  world.each<Parent, WorldTransform, LocalTransform>(
      [&](Entity entity, const Parent&, WorldTransform& transform, const LocalTransform& local) {
        transform = worldTransform(world, entity, local);
      });
}

// Updates the world transforms of the entity and its descendants immediately, because systems may read them before the
// next updateTransforms().
void World::updateWorldTransform(Entity entity) {
  const LocalTransform* const local = get<LocalTransform>(entity);
  if (local == nullptr) return;
  const WorldTransform transform = worldTransform(*this, entity, *local);
  if (WorldTransform* const existing = get<WorldTransform>(entity)) *existing = transform;
  else put(entity, transform);
  if (const Children* const children = get<Children>(entity))
    for (const Entity child : *children) updateWorldTransform(child);
}

} // namespace engine
