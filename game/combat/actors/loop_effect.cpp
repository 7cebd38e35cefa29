/*
 * Starts looping effects under a fresh id and ends them by that id, which the caller must keep in
 * between.
 */
#include "game/combat/actors/loop_effect.h"

#include "game/combat/world/battle.h"
#include "game/combat/world/requests.h"

#include <utility>

namespace Combat::LoopEffect {

uint32_t Start(World& world, Entity owner, int resourceId) {
  if (resourceId <= 0) return 0;
  const uint32_t uid = GetUid(world);
  Request(world, EffectCreateBuffer{.Uid = uid, .ResourceId = resourceId, .Parent = owner, .IsLoop = true});
  return uid;
}

void End(World& world, Entity owner, uint32_t& uid) {
  // Clears the caller's id while queueing the request, so a repeated call does nothing.
  if (uid != 0) world.frameEnd.append(owner, DestroyEffectChild{std::exchange(uid, 0)});
}

} // namespace Combat::LoopEffect
