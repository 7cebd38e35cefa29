#include "tools/battle/player.h"

#include "engine/base/maths.h"
#include "game/shell/battle_tables.h"
#include "game/shell/move_stick.h"
#include "tools/battle/sight.h"

#include <algorithm>

using namespace engine;

namespace {

constexpr float kLookEvery = 0.1f;                                             // seconds
constexpr float kFastest = 0.4f, kSlowest = 0.5f, kFasterWithPractice = 0.15f; // thumbs
constexpr int kWays = 16;
constexpr float kAhead[] = {0.4f, 0.8f, 1.4f}; // seconds that he thinks ahead

// What it costs him to be there, so many seconds from now.
float costAt(const Sight& sight, vec2 place, float seconds) {
  float cost = 0;
  for (const Danger& danger : sight.dangers) {
    const float distance = glm::distance(place, danger.place + danger.flight * seconds) - danger.chase * seconds;
    if (distance < danger.reach) cost += 10;
    else if (distance < danger.reach + 1) cost += 3 * (danger.reach + 1 - distance);
    if (danger.chase > 0 && distance < 3) cost += 0.5f * (1 - distance / 3); // no way into the crowd
  }
  // Out by the shortest way.
  for (const Mark& mark : sight.marks)
    if (const float depth = mark.depth(place); depth > 0) cost += 6 + 6 * depth;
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
  for (const vec2 star : sight.stars) cost -= 2 / (1 + glm::distance(place, star));
  return sight.goal ? cost + sight.urge * glm::distance(place, *sight.goal) : cost;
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

void SimplePlayer::steer(World& battle, float seconds) {
  time_ += seconds;
  if (time_ >= nextLook_) {
    nextLook_ = time_ + kLookEvery;
    const float lag = random_.range(kFastest, kSlowest) - kFasterWithPractice * practice_;
    intentions_.push_back({time_ + lag, bestWay(look(battle, practice_))});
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

int SimplePlayer::choose(const std::vector<int>& skills, const std::vector<int>& learned) {
  if (random_.unit() < 0.5f) return skills[random_.index(static_cast<uint32_t>(skills.size()))];
  // Otherwise he goes on with what he has, and likes what is rare.
  const auto liking = [&](int id) {
    const SkillSelectDeploy* row = SkillSelectDeploy::GetDeploy(id);
    if (!row) return 0;
    // One piece of a skill is worth nothing without the others.
    const bool known = row->IsDebris || std::ranges::any_of(learned, [&](int old) {
                         const SkillSelectDeploy* other = SkillSelectDeploy::GetDeploy(old);
                         return other && other->Class == row->Class && row->Class > 0;
                       });
    return row->Rarity + (known ? 10 : 0);
  };
  return *std::ranges::max_element(skills, {}, liking);
}
