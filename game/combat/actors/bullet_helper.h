// What bullets share: their values at creation, hits and bounces.
#pragma once

#include "game/combat/actors/bullets.h"

namespace Combat {

struct BulletConfig;
struct BulletCreateBuffer;

struct BulletSpeed {
  float Velocity = 0;
  float Acceleration = 0;
};

struct BulletFan {
  int SplitCount = 1;
  float SplitAngle = 0;
};

struct BulletHelper {
  // ---- at creation
  static float CalcBulletScale(World& world, Entity master, bool banBuff, float configScale, float resourceScale,
                               float scaleFactor);
  static BulletSpeed CalcBulletVelocity(World& world, Entity parentCreature, bool banBuff, const BulletConfig& config);
  static BulletFan CalcSplitInfo(World& world, const BulletConfig& config, const BulletCreateBuffer& request,
                                 bool withSplitBuff, Entity parentCreature);
  static float CalcBulletBombRadius(World& world, float source, int bulletId, bool banBuff, Entity master,
                                    bool immediatelyBomb, Entity forceHitCreature);
  // The turn about z that makes a bullet drawn upright point along its direction.
  static quat CalcRotation(vec3 direction);

  // ---- in flight
  // Damage, push, buffs and skill triggers of one hit.
  static void HitCreature(World& world, Entity bullet, const BulletConfig& config, Entity hitCreature, vec3 hitPos,
                          bool fromExplosion);
  // True when the bullet has bounced, or has just used up its last bounce and explodes.
  static bool CheckBounce(World& world, Entity bullet, vec3 surfaceNormal, Entity hitEntity);

  // The effect with which a doodad ends.
  static int GetBombEffectId(World& world, const BulletConfig& config, Entity attacker);
};

} // namespace Combat
