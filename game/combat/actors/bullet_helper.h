// Shared rules of bullets: initial values, hits and bounces.
#pragma once

#include "game/combat/actors/bullets.h"

namespace Combat {

struct BulletConfig;
struct BulletCreateBuffer;

struct BulletSpeed {
  float Velocity = 0;
  float Acceleration = 0;
};

// A shot of SplitCount bullets, SplitAngle degrees apart.
struct BulletFan {
  int SplitCount = 1;
  float SplitAngle = 0;
};

struct BulletHelper {
  // ---- values of new bullets. With banBuff, the shooter's buffs do not change them.
  static float CalcBulletScale(World& world, Entity master, bool banBuff, float configScale, float resourceScale,
                               float scaleFactor);
  static BulletSpeed CalcBulletVelocity(World& world, Entity parentCreature, bool banBuff, const BulletConfig& config);
  static BulletFan CalcSplitInfo(World& world, const BulletConfig& config, const BulletCreateBuffer& request,
                                 bool withSplitBuff, Entity parentCreature);
  static float CalcBulletBombRadius(World& world, float baseRadius, int bulletId, bool banBuff, Entity master,
                                    bool immediatelyBomb, Entity forceHitCreature);
  // Returns the rotation about z that points an upright picture along the direction.
  static quat CalcRotation(vec3 direction);

  // ---- in flight
  // Applies damage, knockback, buffs and skill triggers of one hit.
  static void HitCreature(World& world, Entity bullet, const BulletConfig& config, Entity hitCreature, vec3 hitPos,
                          bool fromExplosion);
  // Returns false if the bullet cannot bounce. Otherwise it bounces, or explodes if it has no bounces left.
  static bool CheckBounce(World& world, Entity bullet, vec3 surfaceNormal, Entity hitEntity);

  // Returns the effect that a doodad shows when it ends. Doodads are rows of the Bullet table, too.
  static int GetBombEffectId(World& world, const BulletConfig& config, Entity attacker);
};

} // namespace Combat
