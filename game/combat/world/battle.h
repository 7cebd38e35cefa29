// The few things that every system of the battle reaches for.
#pragma once

#include "engine/ecs/world.h"
#include "game/combat/hero/hero.h"
#include "game/combat/world/singletons.h"

namespace Combat {

// Carries the request lists and the singletons of the battle.
inline Entity GlobalEntity(const World& world) { return world.singletonEntity<GlobalTemplates>(); }
inline Entity LocalPlayer(const World& world) { return world.singletonEntity<LocalPlayerTag>(); }
// Seconds of the present frame.
inline float FrameDelta(World& world) { return world.singleton<FrameTime>()->Delta; }

// Puts a request on the global entity; the factories serve it in the next frame.
template<class R> void Request(World& world, R request) {
  world.frameEnd.append(GlobalEntity(world), std::move(request));
}
// The entity counts as gone at once and is destroyed at the end of the next frame.
void RequestDestroy(World& world, Entity entity);

// An id for an effect that somebody has to find again; 1 is the first of a battle.
inline uint32_t GetUid(World& world) { return ++world.singleton<RandomSeeds>()->Uid; }

} // namespace Combat
