#include "tools/battle/player.h"

#include "engine/base/maths.h"
#include "engine/ecs/transform.h"
#include "game/combat/actors/bullets.h"
#include "game/combat/actors/states.h"
#include "game/combat/hero/drops.h"
#include "game/combat/monsters/monsters.h"
#include "game/combat/presentation/views.h"
#include "game/combat/world/battle.h"
#include "game/shell/battle_tables.h"
#include "game/shell/move_stick.h"

#include <algorithm>

using namespace engine;

namespace {

constexpr float kLookEvery = 0.1f, kFastest = 0.4f, kSlowest = 0.5f; // seconds
constexpr int kWays = 16;
constexpr float kAhead[] = {0.4f, 0.8f, 1.4f}; // seconds that he thinks ahead

// Hurts whoever comes closer than `reach`.
struct Danger {
  vec2 place{0};
  float reach = 0;
  vec2 flight{0};  // of a bullet, units a second
  float chase = 0; // of a monster, which follows him wherever he goes
};
// About to charge: its line through him is no good place.
struct Charge {
  vec2 from{0}, direction{0};
};
struct Sight {
  vec2 self{0};
  float speed = 0;
  std::vector<Danger> dangers;
  std::vector<Charge> charges;
  std::vector<vec2> walls, drops;
};

vec2 flat(vec3 v) { return {v.x, v.y}; }

void lookAtMonsters(World& battle, Sight& sight) {
  battle.each<Combat::MonsterProperties, Combat::CreatureProperties, LocalTransform>(
      [&](Entity entity, Combat::MonsterProperties&, const Combat::CreatureProperties& monster,
          const LocalTransform& transform) {
        const vec2 place = flat(transform.position), way = sight.self - place;
        if (monster.InDead || monster.AtkValue.Team != Combat::ETeamId::Monster || glm::length(way) > 8) return;
        if (monster.Type == ECreatureType::Fence) return sight.walls.push_back(place);
        if (monster.Type == ECreatureType::Box) return;
        const bool charges = monster.Type != ECreatureType::Small && battle.on<Combat::DisableMoveTag>(entity);
        if (charges) sight.charges.push_back({place, unit(way)});
        sight.dangers.push_back({place, 0.5f + 0.5f * transform.scale, vec2(0), monster.MoveSpeedResult});
      });
}

// Circles on the ground, of which he doesn't see every one either.
void lookAtWarnings(World& battle, Sight& sight) {
  constexpr int kCircles[] = {1101, 1104, 1105, 1106}; // resources
  battle.each<Combat::EffectProperties, LocalTransform>(
      [&](Entity circle, const Combat::EffectProperties& effect, const LocalTransform& transform) {
        const bool overlooked = circle.index % 4 == 0;
        if (!overlooked && std::ranges::count(kCircles, effect.ResourceId) > 0)
          sight.dangers.push_back({flat(transform.position), 0.5f * transform.scale + 0.3f});
      });
}

Sight look(World& battle) {
  Sight sight;
  const Entity hero = Combat::LocalPlayer(battle);
  sight.self = flat(battle.get<LocalTransform>(hero)->position);
  sight.speed = battle.get<Combat::CreatureProperties>(hero)->MoveSpeed;
  lookAtMonsters(battle, sight);
  lookAtWarnings(battle, sight);
  battle.each<Combat::MonsterBulletTag, Combat::BulletRunningData, Combat::BulletDirectMove, LocalTransform>(
      [&](Entity bullet, const Combat::BulletRunningData& flight, const Combat::BulletDirectMove& move,
          const LocalTransform& place) {
        const bool overlooked = bullet.index % 2 != 0;
        if (!overlooked) sight.dangers.push_back({flat(place.position), 0.6f, flat(flight.Direction) * move.Velocity});
      });
  battle.each<Combat::DropItemProperties, LocalTransform>(
      [&](Combat::DropItemProperties&, const LocalTransform& place) {
        if (glm::distance(flat(place.position), sight.self) < 9) sight.drops.push_back(flat(place.position));
      });
  return sight;
}

// What it costs him to be there, so many seconds from now.
float costAt(const Sight& sight, vec2 place, float seconds) {
  float cost = 0;
  for (const Danger& danger : sight.dangers) {
    const float distance = glm::distance(place, danger.place + danger.flight * seconds) - danger.chase * seconds;
    if (distance < danger.reach) cost += 10;
    else if (distance < danger.reach + 1) cost += 3 * (danger.reach + 1 - distance);
    if (danger.chase > 0 && distance < 3) cost += 0.5f * (1 - distance / 3); // no way into the crowd
  }
  for (const Charge& charge : sight.charges) {
    const vec2 way = place - charge.from;
    const float aside = std::abs(way.x * charge.direction.y - way.y * charge.direction.x);
    if (glm::dot(way, charge.direction) > 0 && aside < 1.5f) cost += 6 * (1.5f - aside);
  }
  for (const vec2 wall : sight.walls)
    if (glm::distance(place, wall) < 0.9f) cost += 10;
  return cost;
}

float costOf(const Sight& sight, vec2 direction) {
  float cost = 0;
  vec2 place = sight.self;
  for (const float seconds : kAhead) {
    place = sight.self + direction * sight.speed * seconds;
    cost += costAt(sight, place, seconds);
  }
  float nearest = 9;
  for (const vec2 drop : sight.drops) {
    const float distance = glm::distance(place, drop);
    nearest = std::min(nearest, distance);
    cost -= 2 / (1 + distance);
  }
  return cost + 0.7f * nearest;
}

vec2 bestWay(const Sight& sight) {
  vec2 best(0);
  float least = costOf(sight, best) - 0.05f; // standing is easier
  for (int i = 0; i < kWays; ++i) {
    const float angle = 2 * kPi * static_cast<float>(i) / kWays;
    const vec2 way(cosine(angle), sine(angle));
    const float cost = costOf(sight, way);
    if (cost < least) least = cost, best = way;
  }
  return best;
}

} // namespace

void Newcomer::steer(World& battle, float seconds) {
  time_ += seconds;
  if (time_ >= nextLook_) {
    nextLook_ = time_ + kLookEvery;
    intentions_.push_back({time_ + random_.range(kFastest, kSlowest), bestWay(look(battle))});
  }
  while (!intentions_.empty() && intentions_.front().at <= time_) {
    const vec2 direction = intentions_.front().direction;
    const bool stands = direction == vec2(0);
    MoveStick::Mode = stands ? EMoveJoyMode::None : EMoveJoyMode::Walk;
    MoveStick::Direction = direction;
    MoveStick::Percent = stands ? 0 : 1;
    intentions_.erase(intentions_.begin());
  }
}

int Newcomer::choose(const std::vector<int>& skills, const std::vector<int>& learned) {
  if (random_.unit() < 0.5f) return skills[random_.index(static_cast<uint32_t>(skills.size()))];
  // Otherwise he goes on with what he has, and likes what is rare.
  const auto liking = [&](int id) {
    const SkillSelectDeploy* row = SkillSelectDeploy::GetDeploy(id);
    if (!row) return 0;
    const bool known = std::ranges::any_of(learned, [&](int old) {
      const SkillSelectDeploy* other = SkillSelectDeploy::GetDeploy(old);
      return other && other->Class == row->Class && row->Class > 0;
    });
    return row->Rarity + (known ? 10 : 0);
  };
  return *std::ranges::max_element(skills, {}, liking);
}
