// Destroys the entities that were passed to RequestDestroy.
#include "game/combat/world/battle.h"
#include "game/combat/world/requests.h"
#include "game/combat/world/systems.h"

namespace Combat {

void EntityDestroySystem::run(World& world) {
  List<EntityDestroyBuffer>& requests = *world.get<List<EntityDestroyBuffer>>(GlobalEntity(world));
  for (std::size_t i = requests.size(); i-- > 0;) world.frameEnd.destroy(requests[i].Value);
  requests.clear();
}

} // namespace Combat
