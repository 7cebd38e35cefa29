// Splits new bullets into a fan, a row side by side, or a fan of such rows.
#include "engine/base/log.h"
#include "engine/ecs/transform.h"
#include "game/combat/actors/bullets.h"
#include "game/combat/actors/systems.h"
#include "game/combat/world/battle.h"
#include "game/combat/world/requests.h"
#include "game/shell/math_helper.h"

namespace Combat {
namespace {

// Returns the degrees between bullet i and the original direction. For an angle of 10, these are 0, -10, 10, -20, 20
// ... if the count is odd, and -5, 5, -15, 15 ... if it is even.
float fanAngle(int i, int count, float angle) {
  const int k = count % 2 == 1 ? i : i + 1;
  const float side = static_cast<float>((k + 1) / 2) * (k % 2 == 0 ? angle : -angle);
  if (count % 2 == 1) return side;
  return side >= 0 ? side - angle / 2 : side + angle / 2;
}

// Returns how far bullet i is to the left of the original line. For a distance of 1: 0, 1, -1, 2, -2 ...
float rowOffset(int i, float distance) {
  const int k = i + 1;
  return static_cast<float>(k / 2) * (k % 2 == 0 ? distance : -distance);
}

BulletCreateBuffer copyRequest(const BulletProperties& properties, vec3 position, vec3 direction) {
  return {.Gun = properties.Gun,
          .ShootPos = position,
          .Direction = direction,
          .ParentCreature = properties.MasterCreature,
          .AtkValue = properties.AtkValue,
          .SkillEntity = properties.SkillEntity,
          .IsSkillBullet = properties.IsSkillBullet,
          .FromSkillId = properties.FromSkillId,
          .DisableBuff = properties.BanBuff};
}

void shootRow(World& world, const BulletSplit& split, const BulletProperties& properties, vec3 position,
              vec3 direction) {
  const vec3 left(-direction.y, direction.x, 0);
  for (int i = 0; i < split.HorizCount; ++i) {
    BulletCreateBuffer copy = copyRequest(properties, position + left * rowOffset(i, split.HorizDist), direction);
    copy.BulletId = properties.BulletId;
    copy.DisableSplit = true;
    Request(world, copy);
  }
}

void shootFan(World& world, const BulletSplit& split, const BulletProperties& properties, vec3 position,
              vec3 direction) {
  for (int i = 0; i < split.SplitCount; ++i) {
    const vec3 partDirection = MathHelper::RotateAngle(direction, fanAngle(i, split.SplitCount, split.SplitAngle));
    if (split.HorizCount >= 2) {
      shootRow(world, split, properties, position, partDirection);
      continue;
    }
    BulletCreateBuffer part = copyRequest(properties, position, partDirection);
    part.BulletId = split.SplitBulletId;
    part.DisableSplit = !split.NextCanSplit;
    part.ScaleFactor = properties.ScaleFactor;
    Request(world, part);
  }
}

} // namespace

void BulletSplitSystem::run(World& world) {
  world.each<BulletSplit, BulletDirectMove, BulletProperties, BulletRunningData, LocalTransform>(
      [&](Entity bullet, const BulletSplit& split, const BulletDirectMove& move, const BulletProperties& properties,
          const BulletRunningData& flight, const LocalTransform& transform) {
        world.setEnabled<BulletSplit>(bullet, false);
        if (properties.BombFlag || move.CurrDist < 0) return; // bullets that fly backwards do not split
        if (split.SplitCount >= 2) shootFan(world, split, properties, transform.position, flight.Direction);
        else if (split.HorizCount >= 2) shootRow(world, split, properties, transform.position, flight.Direction);
        else log(Log::Error, "Bullet cannot split: SplitCount or HorizCount has to be at least 2");
        RequestDestroy(world, bullet);
      });
}

} // namespace Combat
