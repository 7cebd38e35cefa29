/*
 * Condenses the current battle into one Sight, the snapshot from which a bot can steer. The entry
 * point first stores the hero's position and speed in an Observer, because the distance limit and
 * the comparison of goals are measured from there. Then one pass each for monsters, ground
 * warnings, pools and beams, bullets and drops appends to the lists of that Sight. Walls, dangers,
 * zones and stars pile up, while the goal is a single slot for which monsters and drops compete by
 * weight and distance. Nothing is kept between calls.
 */
#include "tools/battle/sight.h"

#include "engine/base/maths.h"
#include "engine/ecs/transform.h"
#include "game/combat/actors/bullets.h"
#include "game/combat/actors/states.h"
#include "game/combat/hero/drops.h"
#include "game/combat/monsters/monsters.h"
#include "game/combat/presentation/views.h"
#include "game/combat/world/battle.h"
#include "game/shell/battle_tables.h"
#include "game/shell/math_helper.h"

#include <algorithm>
#include <array>

using namespace engine;

namespace {

constexpr float kViewDistance = 8; // world units; about the visible range on a phone
// Added to the radius of each danger zone, so that the hero can be tested as a point.
constexpr float kHeroRadius = 0.3f;
constexpr float kNoticeTime = 0.3f; // seconds until a new player reacts to a warning on the ground
constexpr int kManyStars = 12;      // with this many stars on the ground, a magnet is worth fetching

vec2 toVec2(vec3 v) { return {v.x, v.y}; }

struct Observer {
  World& battle;
  float practice = 0;
  Sight sight{};

  // The delay shrinks linearly with practice: 0.3 s at 0, 0.15 s at 0.5 and none at 1.
  bool notices(const Combat::EffectDelayDestroy& effect) const {
    return effect.AliveTime >= kNoticeTime * (1 - practice);
  }
  bool isFar(vec2 position) const { return glm::distance(position, sight.heroPosition) > kViewDistance; }
  // Replaces the goal if this position is more attractive: it has a higher weight or is nearer.
  void considerGoal(vec2 position, float weight) {
    // The 1 in the divisor keeps the value finite when the hero stands on the target. A heart of
    // weight 1.5 at distance 4 gets 0.3 and loses to a star of weight 0.7 at distance 1, which
    // gets 0.35.
    const auto attraction = [&](vec2 target, float factor) {
      return factor / (1 + glm::distance(target, sight.heroPosition));
    };
    // On a tie the earlier goal stays. Position and weight have to change together, because the
    // next comparison recomputes the old goal's attraction from both.
    if (!sight.goal || attraction(position, weight) > attraction(*sight.goal, sight.goalWeight))
      sight.goal = position, sight.goalWeight = weight;
  }
};

// Monsters that dash or patrol keep their direction. All others follow the hero.
Danger dangerOf(World& battle, Entity monster, const Combat::CreatureProperties& creature, vec2 position, float scale) {
  Danger danger{.position = position, .radius = 0.5f + 0.5f * scale};
  // The order matters: a dash overrides the patrol direction, and both override chasing. A monster
  // that does none of these and has its movement disabled keeps both speeds at 0 and counts as
  // standing still.
  if (battle.isEnabled<Combat::CreatureDashTag>(monster)) {
    const auto& dash = *battle.get<Combat::CreatureDashTag>(monster);
    danger.velocity = toVec2(dash.Forward) * dash.Action.Speed;
  } else if (battle.get<Combat::MonsterMovePatrolEnemyDirection>(monster) ||
             battle.get<Combat::MonsterMovePatrolLR>(monster)) {
    danger.velocity = toVec2(creature.MoveForward) * creature.MoveSpeedResult;
  } else if (!battle.isEnabled<Combat::DisableMoveTag>(monster)) {
    danger.chaseSpeed = creature.MoveSpeedResult;
  }
  return danger;
}

// If a ring of monsters closes in from all sides, heads for the direction in which they have the fewest hit points.
void findRingGap(Observer& observer, const std::vector<std::pair<vec2, float>>& ring) {
  // Neighbouring directions are 30 degrees apart.
  constexpr int kDirections = 12;
  constexpr std::size_t kMinRingSize = 6;
  if (ring.size() < kMinRingSize) return;
  vec2 centre(0);
  for (const auto& [position, hp] : ring) centre += position / static_cast<float>(ring.size());
  // The first monster stands for all, which assumes that the ring is roughly a circle around the
  // mean position.
  const float radius = glm::distance(centre, ring.front().first);
  if (glm::distance(centre, observer.sight.heroPosition) > radius) return; // already outside the ring
  std::array<float, kDirections> hpByDirection{};
  for (const auto& [position, hp] : ring) {
    const vec2 offset = position - observer.sight.heroPosition;
    for (int i = 0; i < kDirections; ++i) {
      const float angle = 2 * kPi * static_cast<float>(i) / kDirections;
      // 0.85 is the cosine of about 32 degrees, so these sectors overlap and each monster counts
      // in two or three directions. Near monsters weigh more: 10 hit points at distance 4 add 2. A
      // monster exactly at the hero's position has no direction and adds nothing.
      if (glm::dot(normalizeOrZero(offset), vec2(cosine(angle), sine(angle))) > 0.85f)
        hpByDirection[i] += hp / (1 + glm::length(offset));
    }
  }
  // A direction without monsters has the sum 0 and so wins. Among equal sums, the first direction
  // is taken.
  const auto weakestDirection = std::ranges::min_element(hpByDirection) - hpByDirection.begin();
  const float angle = 2 * kPi * static_cast<float>(weakestDirection) / kDirections;
  // The weight 2 is the highest in use, yet distance still counts: with a radius of 3 the goal is
  // 5 units away and gets 2 / 6 = 0.33, so a box at distance 1 with 0.4 is preferred.
  observer.considerGoal(observer.sight.heroPosition + vec2(cosine(angle), sine(angle)) * (radius + 2), 2);
}

void lookAtMonsters(Observer& observer) {
  std::vector<std::pair<vec2, float>> ring;
  observer.battle.each<Combat::MonsterProperties, Combat::CreatureProperties, LocalTransform>(
      [&](Entity entity, Combat::MonsterProperties&, const Combat::CreatureProperties& monster,
          const LocalTransform& transform) {
        const vec2 position = toVec2(transform.position);
        // Skips monsters whose attacks belong to another team, since they are no danger to the
        // hero.
        if (monster.InDead || monster.AtkValue.Team != Combat::ETeamId::Monster || observer.isFar(position)) return;
        // Fences and boxes leave here and never become dangers. Fences only block the way, and
        // boxes are goals.
        if (monster.Type == ECreatureType::Fence) return observer.sight.walls.push_back(position);
        if (monster.Type == ECreatureType::Box) return observer.considerGoal(position, 0.8f);
        // No return here: a monster of the ring is also a danger like the others.
        if (observer.battle.get<Combat::MonsterMoveToCenter>(entity)) ring.emplace_back(position, monster.CurHp);
        observer.sight.dangers.push_back(dangerOf(observer.battle, entity, monster, position, transform.scale));
      });
  // Has to wait until the loop is done, because the centre and the sums need the whole ring.
  findRingGap(observer, ring);
}

void lookAtWarnings(Observer& observer) {
  using enum Combat::EResourceId;
  // Effects with these ids become circles, which are zones with both ends at the same point.
  constexpr int kCircles[] = {static_cast<int>(WarningCircle), 1104, 1105, 1106};
  observer.battle.each<Combat::EffectProperties, Combat::EffectDelayDestroy, Combat::MatCommon, LocalTransform>(
      [&](Entity entity, const Combat::EffectProperties& effect, const Combat::EffectDelayDestroy& life,
          const Combat::MatCommon& shape, const LocalTransform& transform) {
        if (!observer.notices(life)) return;
        const vec2 position = toVec2(transform.position);
        // The scale is a diameter, so a circle of scale 2 gets the radius 1 + 0.3.
        const float radius = 0.5f * transform.scale + kHeroRadius;
        // A line takes its ends from the animation and not from its transform, so the zone covers
        // the full length from start to target. Effects that match none of the three branches are
        // ignored.
        if (const auto* line = observer.battle.get<Combat::EntityStretchAnimation>(entity);
            line && effect.ResourceId == static_cast<int>(WarningLine))
          observer.sight.dangerZones.push_back(
              {toVec2(line->StartPos), toVec2(line->TargetPos), 0.5f * line->Width + kHeroRadius});
        else if (effect.ResourceId == static_cast<int>(WarningLaser))
          observer.sight.dangerZones.push_back(
              {position, position + toVec2(transform.rotation * vec3(0, shape.ScaleY, 0)), radius});
        else if (std::ranges::count(kCircles, effect.ResourceId) > 0)
          observer.sight.dangerZones.push_back({position, position, radius});
      });
}

// Adds harmful pools on the ground and laser beams.
void lookAtPoolsAndBeams(Observer& observer) {
  // Pools and beams are added without a delay for noticing them and without a distance limit.
  observer.battle.each<Combat::DoodadProperties, LocalTransform>(
      [&](const Combat::DoodadProperties& pool, const LocalTransform& transform) {
        const vec2 position = toVec2(transform.position);
        if (pool.AtkValue.Team == Combat::ETeamId::Monster)
          observer.sight.dangerZones.push_back({position, position, 0.5f * transform.scale + kHeroRadius});
      });
  observer.battle.each<Combat::CreatureShootLaser, Combat::CreatureProperties, LocalTransform>(
      [&](const Combat::CreatureShootLaser& laser, const Combat::CreatureProperties& owner,
          const LocalTransform& transform) {
        if (owner.AtkValue.Team != Combat::ETeamId::Monster) return;
        const vec2 from = toVec2(transform.position);
        // A laser that isn't split may have the count 0 and still needs one beam.
        const int beams = std::max(1, laser.SplitCount);
        for (int i = 0; i < beams; ++i) {
          // Spreads the beams evenly over the full circle: three beams point 0, 120 and 240
          // degrees away from Forward.
          const vec3 direction =
              MathHelper::RotateAngle(laser.Forward, 360 * static_cast<float>(i) / static_cast<float>(beams));
          observer.sight.dangerZones.push_back({from, from + toVec2(direction) * laser.Length, 0.5f + kHeroRadius});
        }
      });
}

void lookAtBullets(Observer& observer) {
  const uint32_t missedEvery = observer.practice < 0.5f ? 2 : 4; // overlooks every second or every fourth bullet
  observer.battle.each<Combat::MonsterBulletTag, Combat::BulletRunningData, Combat::BulletDirectMove, LocalTransform>(
      [&](Entity bullet, const Combat::BulletRunningData& flight, const Combat::BulletDirectMove& move,
          const LocalTransform& transform) {
        // Choosing by entity index instead of by chance means that a bullet, once overlooked,
        // stays overlooked in later calls with the same practice, and that equal battles give
        // equal results.
        if (bullet.index % missedEvery == 0) return;
        observer.sight.dangers.push_back({toVec2(transform.position), 0.6f, toVec2(flight.Direction) * move.Velocity});
      });
}

void lookAtDrops(Observer& observer) {
  const Entity hero = Combat::LocalPlayer(observer.battle);
  const auto& self = *observer.battle.get<Combat::CreatureProperties>(hero);
  // Held back until all drops are visited, because the value of a magnet depends on the final
  // number of stars.
  std::vector<std::pair<vec2, EDropItemAction>> otherDrops;
  observer.battle.each<Combat::DropItemProperties, LocalTransform>(
      [&](const Combat::DropItemProperties& drop, const LocalTransform& transform) {
        const vec2 position = toVec2(transform.position);
        if (observer.isFar(position)) return;
        // Stars leave here, so only the other drops are looked up in the table. Drops without a
        // row are ignored.
        if (drop.CanMagnet) return observer.sight.stars.push_back(position);
        const DropItemDeploy* row = DropItemDeploy::GetDeploy(drop.Id);
        if (row) otherDrops.emplace_back(position, row->Action);
      });
  // With the buff HeartToBlack, MaxHp is 0 and each heart that the hero picks up becomes an extra heart, without a
  // limit. Then hearts are always worth fetching.
  const bool needsHearts = self.CurHp < self.MaxHp || self.MaxHp == 0,
             manyStars = observer.sight.stars.size() >= kManyStars;
  for (const auto& [position, action] : otherDrops) {
    if (action == EDropItemAction::AddHp) {
      if (needsHearts) observer.considerGoal(position, 1.5f);
    } else {
      // With at least 12 stars around, a magnet beats other drops at the same distance except a
      // needed heart. With fewer, it is worth less than a single star.
      observer.considerGoal(position, action != EDropItemAction::Magnet ? 1 : manyStars ? 1.2f : 0.3f);
    }
  }
  for (const vec2 star : observer.sight.stars) observer.considerGoal(star, 0.7f);
}

} // namespace

// Finds the point of the line that is nearest to the position and subtracts the distance to it
// from the radius. For a line from (0, 0) to (4, 0) with radius 1, the position (2, 0.4) has the
// share 8 / 16 = 0.5, the nearest point (2, 0) and the depth 0.6.
float DangerZone::depth(vec2 position) const {
  const vec2 axis = to - from;
  // This is the squared length, which is what the projection below has to be divided by.
  const float length = glm::dot(axis, axis);
  // Clamping rounds off the ends of the zone. A circle has length 0 and must skip the division.
  const float share = length > 0 ? std::clamp(glm::dot(position - from, axis) / length, 0.0f, 1.0f) : 0;
  return radius - glm::distance(position, from + axis * share);
}

// The battle must already contain the hero with his transform and properties, as neither is
// checked for null.
Sight look(World& battle, float practice) {
  Observer observer{battle, practice};
  const Entity hero = Combat::LocalPlayer(battle);
  observer.sight.heroPosition = toVec2(battle.get<LocalTransform>(hero)->position);
  observer.sight.heroSpeed = battle.get<Combat::CreatureProperties>(hero)->MoveSpeed;
  lookAtMonsters(observer);
  lookAtWarnings(observer);
  lookAtPoolsAndBeams(observer);
  lookAtBullets(observer);
  lookAtDrops(observer);
  return observer.sight;
}
