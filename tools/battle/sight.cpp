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

constexpr float kFar = 8;         // units, about as far as a phone shows
constexpr float kBody = 0.3f;     // of the hero
constexpr float kNoticing = 0.3f; // seconds until a newcomer understands a mark
constexpr int kManyStars = 12;    // are worth a magnet

vec2 flat(vec3 v) { return {v.x, v.y}; }

struct Eye {
  World& battle;
  float practice = 0;
  Sight sight{};

  bool notices(const Combat::EffectDelayDestroy& mark) const { return mark.AliveTime >= kNoticing * (1 - practice); }
  bool far(vec2 place) const { return glm::distance(place, sight.self) > kFar; }
  // He heads for one thing at a time, the best one for its way.
  void want(vec2 place, float urge) {
    const auto wish = [&](vec2 what, float much) { return much / (1 + glm::distance(what, sight.self)); };
    if (!sight.goal || wish(place, urge) > wish(*sight.goal, sight.urge)) sight.goal = place, sight.urge = urge;
  }
};

// Who runs in a line keeps to it, all others come after him.
Danger dangerOf(World& battle, Entity monster, const Combat::CreatureProperties& creature, vec2 place, float scale) {
  Danger danger{.place = place, .reach = 0.5f + 0.5f * scale};
  if (battle.isEnabled<Combat::CreatureDashTag>(monster)) {
    const auto& dash = *battle.get<Combat::CreatureDashTag>(monster);
    danger.flight = flat(dash.Forward) * dash.Action.Speed;
  } else if (battle.get<Combat::MonsterMovePatrolEnemyDirection>(monster) ||
             battle.get<Combat::MonsterMovePatrolLR>(monster)) {
    danger.flight = flat(creature.MoveForward) * creature.MoveSpeedResult;
  } else if (!battle.isEnabled<Combat::DisableMoveTag>(monster)) {
    danger.chase = creature.MoveSpeedResult;
  }
  return danger;
}

// Where a ring of sleepwalkers is thinnest, he shoots his way out before it closes.
void lookForWayOut(Eye& eye, const std::vector<std::pair<vec2, float>>& ring) {
  constexpr int kWays = 12;
  constexpr std::size_t kRing = 6;
  if (ring.size() < kRing) return;
  vec2 centre(0);
  for (const auto& [place, hp] : ring) centre += place / static_cast<float>(ring.size());
  const float radius = glm::distance(centre, ring.front().first);
  if (glm::distance(centre, eye.sight.self) > radius) return; // he is out
  std::array<float, kWays> points{};
  for (const auto& [place, hp] : ring) {
    const vec2 way = place - eye.sight.self;
    for (int i = 0; i < kWays; ++i) {
      const float angle = 2 * kPi * static_cast<float>(i) / kWays;
      if (glm::dot(normalizeOrZero(way), vec2(cosine(angle), sine(angle))) > 0.85f)
        points[i] += hp / (1 + glm::length(way));
    }
  }
  const auto thinnest = std::ranges::min_element(points) - points.begin();
  const float angle = 2 * kPi * static_cast<float>(thinnest) / kWays;
  eye.want(eye.sight.self + vec2(cosine(angle), sine(angle)) * (radius + 2), 2);
}

void lookAtMonsters(Eye& eye) {
  std::vector<std::pair<vec2, float>> ring;
  eye.battle.each<Combat::MonsterProperties, Combat::CreatureProperties, LocalTransform>(
      [&](Entity entity, Combat::MonsterProperties&, const Combat::CreatureProperties& monster,
          const LocalTransform& transform) {
        const vec2 place = flat(transform.position);
        if (monster.InDead || monster.AtkValue.Team != Combat::ETeamId::Monster || eye.far(place)) return;
        if (monster.Type == ECreatureType::Fence) return eye.sight.walls.push_back(place);
        if (monster.Type == ECreatureType::Box) return eye.want(place, 0.8f);
        if (eye.battle.get<Combat::MonsterMoveToCenter>(entity)) ring.emplace_back(place, monster.CurHp);
        eye.sight.dangers.push_back(dangerOf(eye.battle, entity, monster, place, transform.scale));
      });
  lookForWayOut(eye, ring);
}

void lookAtMarks(Eye& eye) {
  using enum Combat::EResourceId;
  constexpr int kCircles[] = {static_cast<int>(WarningCircle), 1104, 1105, 1106};
  eye.battle.each<Combat::EffectProperties, Combat::EffectDelayDestroy, Combat::MatCommon, LocalTransform>(
      [&](Entity entity, const Combat::EffectProperties& effect, const Combat::EffectDelayDestroy& life,
          const Combat::MatCommon& shape, const LocalTransform& transform) {
        if (!eye.notices(life)) return;
        const vec2 place = flat(transform.position);
        const float half = 0.5f * transform.scale + kBody;
        if (const auto* line = eye.battle.get<Combat::EntityStretchAnimation>(entity);
            line && effect.ResourceId == static_cast<int>(WarningLine))
          eye.sight.marks.push_back({flat(line->StartPos), flat(line->TargetPos), 0.5f * line->Width + kBody});
        else if (effect.ResourceId == static_cast<int>(WarningLaser))
          eye.sight.marks.push_back({place, place + flat(transform.rotation * vec3(0, shape.ScaleY, 0)), half});
        else if (std::ranges::count(kCircles, effect.ResourceId) > 0) eye.sight.marks.push_back({place, place, half});
      });
}

// Pools on the ground and beams that burn.
void lookAtFires(Eye& eye) {
  eye.battle.each<Combat::DoodadProperties, LocalTransform>(
      [&](const Combat::DoodadProperties& pool, const LocalTransform& transform) {
        const vec2 place = flat(transform.position);
        if (pool.AtkValue.Team == Combat::ETeamId::Monster)
          eye.sight.marks.push_back({place, place, 0.5f * transform.scale + kBody});
      });
  eye.battle.each<Combat::CreatureShootLaser, Combat::CreatureProperties, LocalTransform>(
      [&](const Combat::CreatureShootLaser& laser, const Combat::CreatureProperties& owner,
          const LocalTransform& transform) {
        if (owner.AtkValue.Team != Combat::ETeamId::Monster) return;
        const vec2 from = flat(transform.position);
        const int beams = std::max(1, laser.SplitCount);
        for (int i = 0; i < beams; ++i) {
          const vec3 way =
              MathHelper::RotateAngle(laser.Forward, 360 * static_cast<float>(i) / static_cast<float>(beams));
          eye.sight.marks.push_back({from, from + flat(way) * laser.Length, 0.5f + kBody});
        }
      });
}

void lookAtBullets(Eye& eye) {
  const uint32_t seen = eye.practice < 0.5f ? 2 : 4; // all but one of so many
  eye.battle.each<Combat::MonsterBulletTag, Combat::BulletRunningData, Combat::BulletDirectMove, LocalTransform>(
      [&](Entity bullet, const Combat::BulletRunningData& flight, const Combat::BulletDirectMove& move,
          const LocalTransform& transform) {
        if (bullet.index % seen == 0) return;
        eye.sight.dangers.push_back({flat(transform.position), 0.6f, flat(flight.Direction) * move.Velocity});
      });
}

void lookAtDrops(Eye& eye) {
  const Entity hero = Combat::LocalPlayer(eye.battle);
  const auto& self = *eye.battle.get<Combat::CreatureProperties>(hero);
  std::vector<std::pair<vec2, EDropItemAction>> finds;
  eye.battle.each<Combat::DropItemProperties, LocalTransform>(
      [&](const Combat::DropItemProperties& drop, const LocalTransform& transform) {
        const vec2 place = flat(transform.position);
        if (eye.far(place)) return;
        if (drop.CanMagnet) return eye.sight.stars.push_back(place);
        const DropItemDeploy* row = DropItemDeploy::GetDeploy(drop.Id);
        if (row) finds.emplace_back(place, row->Action);
      });
  // Black hearts do not heal, but each is worth picking up.
  const bool hurt = self.CurHp < self.MaxHp || self.MaxHp == 0, manyStars = eye.sight.stars.size() >= kManyStars;
  for (const auto& [place, action] : finds) {
    if (action == EDropItemAction::AddHp) {
      if (hurt) eye.want(place, 1.5f);
    } else {
      eye.want(place, action != EDropItemAction::Magnet ? 1 : manyStars ? 1.2f : 0.3f);
    }
  }
  for (const vec2 star : eye.sight.stars) eye.want(star, 0.7f);
}

} // namespace

float Mark::depth(vec2 place) const {
  const vec2 way = to - from;
  const float length = glm::dot(way, way);
  const float share = length > 0 ? std::clamp(glm::dot(place - from, way) / length, 0.0f, 1.0f) : 0;
  return reach - glm::distance(place, from + way * share);
}

Sight look(World& battle, float practice) {
  Eye eye{battle, practice};
  const Entity hero = Combat::LocalPlayer(battle);
  eye.sight.self = flat(battle.get<LocalTransform>(hero)->position);
  eye.sight.speed = battle.get<Combat::CreatureProperties>(hero)->MoveSpeed;
  lookAtMonsters(eye);
  lookAtMarks(eye);
  lookAtFires(eye);
  lookAtBullets(eye);
  lookAtDrops(eye);
  return eye.sight;
}
