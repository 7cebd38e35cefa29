// Accessors for the battle's singletons, and the request queue that all battle systems use.
#pragma once

#include "engine/ecs/world.h"
#include "game/combat/hero/hero.h"
#include "game/combat/world/singletons.h"

namespace Combat {

// Returns the entity that holds the request lists and most singletons of the battle.
inline Entity GlobalEntity(const World& world) { return world.singletonEntity<GlobalTemplates>(); }
inline Entity LocalPlayer(const World& world) { return world.singletonEntity<LocalPlayerTag>(); }
// Returns the length of the current frame in seconds.
inline float FrameDelta(World& world) { return world.singleton<FrameTime>()->Delta; }

// Queues a request on the global entity. The factory systems process it in the next frame.
template<class R> void Request(World& world, R request) {
  world.frameEnd.append(GlobalEntity(world), std::move(request));
}
// Marks the entity for destruction: loops skip it from now on, and it is destroyed at the end of the next frame.
void RequestDestroy(World& world, Entity entity);

// Returns a new id by which an effect can be removed later. The first id of a battle is 1.
inline uint32_t GetUid(World& world) { return ++world.singleton<RandomSeeds>()->Uid; }

} // namespace Combat
