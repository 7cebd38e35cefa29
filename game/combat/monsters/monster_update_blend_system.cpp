// Fades the flash, shake and squash after a hit.
#include "game/combat/monsters/monsters.h"
#include "game/combat/monsters/systems.h"
#include "game/combat/presentation/views.h"
#include "game/combat/world/battle.h"

#include <algorithm>

namespace Combat {
namespace {

constexpr float kShakeInterval = 0.05f;
constexpr float kSquashSeconds = 0.2f; // seconds until a squashed monster starts to regain its shape
constexpr float kFlashSeconds = 0.25f;

// Returns how far a monster that was hit is moved sideways in this frame. The shake alternates between left and right
// and gets weaker.
float nextShakeOffset(MonsterHitData& hit, float dt) {
  if (hit.HitOffsetDelta <= 0) return 0;
  hit.HitOffsetTimer -= dt;
  if (hit.HitOffsetTimer > 0) return 0;
  hit.HitOffsetTimer = kShakeInterval;
  hit.HitOffset = -hit.HitOffset;
  hit.HitOffsetDelta -= 2 * dt;
  return hit.HitOffset * hit.HitOffsetDelta;
}

} // namespace

void MonsterUpdateBlendSystem::run(World& world) {
  const GlobalTime& time = *world.singleton<GlobalTime>();
  const float dt = FrameDelta(world);
  const float recovery = std::clamp(dt * 15, 0.0f, 1.0f);
  world.each<MonsterHitData, MatBlend, CreatureProperties>(
      [&](MonsterHitData& hit, MatBlend& blend, const CreatureProperties& creature) {
        if (creature.InDead) return;
        hit.ResultLocalPos = {nextShakeOffset(hit, dt), 0, 0};
        hit.ResultLocalScale = vec3(1);
        if (hit.HitScaleX != 0) { // 0 until the first hit
          if (time.Time - hit.HitTime > kSquashSeconds) {
            hit.HitScaleX += recovery * (1 - hit.HitScaleX);
            hit.HitScaleY += recovery * (1 - hit.HitScaleY);
          }
          hit.ResultLocalScale.x = hit.HitScaleX;
          hit.ResultLocalScale.y = hit.HitScaleY;
        }
        if (!creature.InFreeze && blend.Value > 0) blend.Value = std::max(0.0f, blend.Value - dt / kFlashSeconds);
      });
}

} // namespace Combat
