// World places, composed part by part: one read back from a matrix would lose its rotation at scale 0.
#include "engine/ecs/transform.h"

#include "engine/ecs/world.h"

namespace engine {
namespace {

quat turned(quat rotation) { return rotation == quat(0, 0, 0, 0) ? quat(1, 0, 0, 0) : rotation; }
WorldTransform alone(const LocalTransform& local) { return {local.position, local.scale, turned(local.rotation)}; }

WorldTransform inWorld(World& world, Entity entity, const LocalTransform& local) {
  if (const Parent* const parent = world.get<Parent>(entity))
    if (const LocalTransform* const above = world.get<LocalTransform>(parent->entity))
      return compose(inWorld(world, parent->entity, *above), local);
  return alone(local);
}

} // namespace

WorldTransform compose(const WorldTransform& parent, const LocalTransform& local) {
  return {parent.position + parent.rotation * (parent.scale * local.position), parent.scale * local.scale,
          parent.rotation * turned(local.rotation)};
}

void updateTransforms(World& world) {
  world.each<WorldTransform, LocalTransform, Not<Parent>>(
      [](WorldTransform& place, const LocalTransform& local) { place = alone(local); });
  world.each<Parent, WorldTransform, LocalTransform>(
      [&](Entity entity, const Parent&, WorldTransform& place, const LocalTransform& local) {
        place = inWorld(world, entity, local);
      });
}

// A new place, and the new places of those below it, are known at once: a system may read them before the next update.
void World::placeInWorld(Entity entity) {
  const LocalTransform* const local = get<LocalTransform>(entity);
  if (local == nullptr) return;
  const WorldTransform place = inWorld(*this, entity, *local);
  if (WorldTransform* const known = get<WorldTransform>(entity)) *known = place;
  else put(entity, place);
  if (const Children* const children = get<Children>(entity))
    for (const Entity child : *children) placeInWorld(child);
}

} // namespace engine
