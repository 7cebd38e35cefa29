/*
 * Computes where monsters appear and creates whole formations of them. The random functions pick a
 * point on an outline with the world's shared random numbers, so the number and order of their
 * draws are part of their behaviour. SpawnFormation chooses between an oval and straight lines;
 * both check the spacing, build one set of shared parameters and create each member through
 * spawnMember. Independently of these, RingPositions hands out points one after another, and
 * HasTooManyMonsters tells callers when to stop.
 */
#include "game/combat/monsters/formations.h"

#include "engine/base/log.h"
#include "engine/base/maths.h"
#include "engine/base/text.h"
#include "game/combat/monsters/monsters.h"
#include "game/combat/world/factory_helper.h"
#include "game/combat/world/singletons.h"
#include "game/shell/math_helper.h"

#include <algorithm>
#include <cmath>

namespace Combat::CreatureHelper {
namespace {

// Limits far above what the game needs, so that a mistake in a table cannot flood the battle.
constexpr int kMaxMembers = 1000;
constexpr uint32_t kMaxMonsters = 5000;

// Returns an offset centred on 0: with a range of 4, a draw of 0.25 gives -1 and 0.5 gives 0.
float jitter(Random& random, float range) { return -range / 2 + range * random.unit(); }

// Returns the centre of a spawn area: `position`, or the map's centre in directions in which the map is limited.
vec3 areaCentre(World& world, vec3 position) {
  const GlobalData& data = *world.singleton<GlobalData>();
  if (data.MapWidthLimit >= 1) position.x = 0;
  if (data.MapHeightLimit >= 1) position.y = 0;
  return position;
}

bool hasValidSpacing(const SpawnMonsterFormation& formation) {
  // The comparison also rejects NaN, but infinity passes it and needs isfinite. With a spacing of
  // 0, a formation would put kMaxMembers monsters on one spot.
  if (formation.SplitInterval > 0 && std::isfinite(formation.SplitInterval)) return true;
  log(Log::Error, formatText("formation spacing has to be above 0 and finite, but is {0}", formation.SplitInterval));
  return false;
}

// Takes params by value, so that each member gets its own id and position without changing the
// shared set.
void spawnMember(World& world, const SpawnMonsterProperties& spawnPoint, MonsterSpawnParams params, int monsterId,
                 vec3 position, int dependsOnPointId) {
  params.MonsterId = monsterId;
  params.BornPos = position;
  const Entity monster = FactoryHelper::CreateMonster(world, spawnPoint, params);
  if (monster && dependsOnPointId > 0) world.initEnd.put(monster, MonsterDestroyBySpawnPointId{dependsOnPointId});
}

// Returns the spawn parameters that all members of a formation share.
MonsterSpawnParams memberParams(float hp, const AtkValue& atk, vec3 centre, const SpawnMonsterFormation& formation) {
  MonsterSpawnParams params;
  params.Hp = hp;
  params.AtkValue = atk;
  params.CenterPos = centre;
  params.AutoDestroyDelay = formation.DelayDestroy;
  params.FormationMinDist = std::fmin(formation.Width, formation.Height);
  params.BornEffect = static_cast<int>(EResourceId::BornPurple);
  params.BanDrop = formation.BanDrop;
  return params;
}

} // namespace

// Width and height are radii here, while the edge functions treat them as full lengths: with width
// 10 and no jitter, x reaches 10 from the centre here but 5 in RandomHorizPosition.
vec3 RandomEllipsePosition(World& world, vec3 position, float width, float height, float randomRange) {
  Random& random = *world.singleton<RandomSeeds>();
  const float angle = 360 * random.unit() * kToRadians;
  // Within this declaration x is drawn before y. As arguments of one function call, their order
  // would be unspecified and could change seeded battles.
  const float x = jitter(random, randomRange), y = jitter(random, randomRange);
  random.unit(); // unused, but keeps the random sequence that seeded battles rely on
  const vec3 centre = areaCentre(world, position);
  return {centre.x + width * cosine(angle) + x, centre.y + height * sine(angle) + y, 0};
}

vec3 RandomHorizPosition(World& world, vec3 position, float width, float height, float randomRange) {
  Random& random = *world.singleton<RandomSeeds>();
  // With width 10 and height 6, x becomes -5 or 5 after the halving below, and alongEdge lies
  // between -3 and 3.
  const float side = random.unit() < 0.5f ? -width : width;
  const float alongEdge = -height / 2 + height * random.unit();
  const float x = jitter(random, randomRange), y = jitter(random, randomRange);
  random.unit(); // unused, but keeps the random sequence of seeded battles
  return areaCentre(world, position) + vec3(side / 2 + x, alongEdge + y, 0);
}

vec3 RandomVertPosition(World& world, vec3 position, float width, float height, float randomRange) {
  Random& random = *world.singleton<RandomSeeds>();
  const float side = random.unit() < 0.5f ? -height : height;
  const float alongEdge = -width / 2 + width * random.unit();
  const float x = jitter(random, randomRange), y = jitter(random, randomRange);
  random.unit(); // unused, but keeps the random sequence of seeded battles
  return areaCentre(world, position) + vec3(alongEdge + x, side / 2 + y, 0);
}

// One more draw chooses the pair of edges. Both pairs have the same chance whatever their length,
// so positions are denser on the shorter edges.
vec3 RandomRectanglePosition(World& world, vec3 position, float width, float height, float randomRange) {
  return world.singleton<RandomSeeds>()->unit() < 0.5f
             ? RandomHorizPosition(world, position, width, height, randomRange)
             : RandomVertPosition(world, position, width, height, randomRange);
}

vec3 GetRandomShapePosition(World& world, const SpawnArea& area, vec3 position) {
  switch (area.Shape) {
  case ESpawnShape::Ellipse: return RandomEllipsePosition(world, position, area.Width, area.Height, area.RandomRange);
  case ESpawnShape::Rectangle:
    return RandomRectanglePosition(world, position, area.Width, area.Height, area.RandomRange);
  case ESpawnShape::Horiz: return RandomHorizPosition(world, position, area.Width, area.Height, area.RandomRange);
  case ESpawnShape::Vert: return RandomVertPosition(world, position, area.Width, area.Height, area.RandomRange);
  }
  log(Log::Error, formatText("刷怪失败, 获取出生点，不支持的Shape类型:{0}", static_cast<int>(area.Shape)));
  return position;
}

vec3 RingPositions::next() {
  const float ring = static_cast<float>(ring_);
  // Works in units of the spacing: ring 2 has radius 2 and 12 positions at steps of 60 / 2 = 30
  // degrees. Ring 0 is handled separately to avoid a division by 0.
  const vec3 offset =
      ring_ == 0 ? vec3(0) : MathHelper::GetCirclePos(static_cast<float>(indexInRing_) * 60 / ring, ring);
  // In ring 0 the limit is 0, so the single centre position already moves on to ring 1.
  if (++indexInRing_ >= 6 * ring_) {
    ++ring_;
    indexInRing_ = 0;
  }
  return centre_ + offset * spacing_;
}

bool HasTooManyMonsters(World& world) {
  if (world.count<MonsterProperties>() < kMaxMonsters) return false;
  log(Log::Error, "too many monsters: spawning pauses");
  return true;
}

int GetFormationMonsterCount(ESpawnShape shape, float splitInterval, float width, float height) {
  const auto countAlong = [&](float length) { return std::max(toInt(length / splitInterval), 0); };
  switch (shape) {
  // For an ellipse the interval is in degrees, so its size does not matter: 30 gives 12 monsters.
  case ESpawnShape::Ellipse: return countAlong(360);
  case ESpawnShape::Rectangle: return 2 * countAlong(height) + 2 * countAlong(width);
  case ESpawnShape::Horiz: return 2 * countAlong(height);
  case ESpawnShape::Vert: return 2 * countAlong(width);
  }
  return 0;
}

void SpawnFormation(World& world, int monsterId, const SpawnMonsterProperties& spawnPoint, float hp,
                    const AtkValue& atk, vec3 centre, const SpawnMonsterFormation& formation) {
  // As in the random functions, Horiz stands for the left and right columns and Vert for the upper
  // and lower rows.
  const auto spawnLines = [&](bool rows, bool columns) {
    SpawnFormationRect(world, monsterId, spawnPoint, hp, atk, centre, formation, rows, columns);
  };
  switch (formation.Shape) {
  case ESpawnShape::Ellipse: return SpawnFormationOval(world, monsterId, spawnPoint, hp, atk, centre, formation);
  case ESpawnShape::Rectangle: return spawnLines(true, true);
  case ESpawnShape::Horiz: return spawnLines(false, true);
  case ESpawnShape::Vert: return spawnLines(true, false);
  }
  log(Log::Error, formatText("不支持的阵型Shape:{0}", static_cast<int>(formation.Shape)));
}

void SpawnFormationOval(World& world, int monsterId, const SpawnMonsterProperties& spawnPoint, float hp,
                        const AtkValue& atk, vec3 centre, const SpawnMonsterFormation& formation) {
  if (!hasValidSpacing(formation)) return;
  const MonsterSpawnParams params = memberParams(hp, atk, centre, formation);
  for (int i = 0; i < kMaxMembers; ++i) {
    // Multiplying by i avoids the rounding errors that repeated adding would collect. An interval
    // of 90 gives 0, 90, 180 and 270; the loop ends before 360, which would repeat the first
    // position.
    const float angle = static_cast<float>(i) * formation.SplitInterval;
    if (!(angle < 360)) return;
    const vec3 position(centre.x + formation.Width * cosine(angle * kToRadians),
                        centre.y + formation.Height * sine(angle * kToRadians), 0);
    spawnMember(world, spawnPoint, params, monsterId, position, formation.DependSpawnId);
  }
}

void SpawnFormationRect(World& world, int monsterId, const SpawnMonsterProperties& spawnPoint, float hp,
                        const AtkValue& atk, vec3 centre, const SpawnMonsterFormation& formation, bool allowVert,
                        bool allowHoriz) {
  if (!hasValidSpacing(formation)) return;
  // Has to come before memberParams, so that CenterPos matches the centre around which the lines
  // are placed.
  centre = areaCentre(world, centre);
  const MonsterSpawnParams params = memberParams(hp, atk, centre, formation);
  const float spacing = formation.SplitInterval;
  const float halfWidth = formation.Width / 2, halfHeight = formation.Height / 2;
  // The lines are half a spacing outside the rectangle, so that no two monsters share a corner.
  const auto spawnLine = [&](int id, vec3 from, vec3 step, float length) {
    // Both ends can be occupied: length 10 and spacing 5 give 0, 5 and 10. The limit applies to
    // each line, so a rectangle can have up to 4 * kMaxMembers members.
    for (int i = 0; i < kMaxMembers && static_cast<float>(i) * spacing <= length; ++i)
      spawnMember(world, spawnPoint, params, id, from + step * static_cast<float>(i), formation.DependSpawnId);
  };
  if (allowVert)
    for (const float y : {centre.y - halfHeight - spacing / 2, centre.y + halfHeight + spacing / 2})
      spawnLine(monsterId, {centre.x - halfWidth, y, 0}, {spacing, 0, 0}, formation.Width);
  // LRMonsterId replaces the monster in the left and right columns only; the rows keep monsterId.
  const int columnMonsterId = formation.LRMonsterId > 0 ? formation.LRMonsterId : monsterId;
  if (allowHoriz)
    for (const float x : {centre.x - halfWidth - spacing / 2, centre.x + halfWidth + spacing / 2})
      spawnLine(columnMonsterId, {x, centre.y - halfHeight, 0}, {0, spacing, 0}, formation.Height);
}

} // namespace Combat::CreatureHelper
