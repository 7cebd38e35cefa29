#include "game/combat/world/battle.h"

#include "game/combat/world/requests.h"

namespace Combat {

void RequestDestroy(World& world, Entity entity) {
  if (!world.alive(entity)) return;
  world.doom(entity);
  Request(world, EntityDestroyBuffer{entity});
}

} // namespace Combat
