/*
 * Marks a living entity for destruction, then queues a request naming it; dead entities are
 * ignored.
 */
#include "game/combat/world/battle.h"

#include "game/combat/world/requests.h"

namespace Combat {

void RequestDestroy(World& world, Entity entity) {
  if (!world.alive(entity)) return;
  world.markForDestroy(entity);
  Request(world, EntityDestroyBuffer{entity});
}

} // namespace Combat
