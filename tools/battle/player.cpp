#include "tools/battle/player.h"

#include "engine/base/maths.h"
#include "game/shell/battle_tables.h"
#include "game/shell/move_stick.h"
#include "tools/battle/sight.h"

#include <algorithm>

using namespace engine;

namespace {

constexpr float kLookInterval = 0.1f; // seconds
// Seconds from seeing a danger to moving the joystick, and by how much practice shortens them.
constexpr float kMinReactionTime = 0.4f, kMaxReactionTime = 0.5f, kPracticeSpeedUp = 0.15f;
constexpr int kDirections = 16;
constexpr float kLookAheadTimes[] = {0.4f, 0.8f, 1.4f}; // seconds into the future for which a direction is rated

// Returns how dangerous it will be at a position after `seconds`.
float costAt(const Sight& sight, vec2 position, float seconds) {
  float cost = 0;
  for (const Danger& danger : sight.dangers) {
    const float distance =
        glm::distance(position, danger.position + danger.velocity * seconds) - danger.chaseSpeed * seconds;
    if (distance < danger.radius) cost += 10;
    else if (distance < danger.radius + 1) cost += 3 * (danger.radius + 1 - distance);
    if (danger.chaseSpeed > 0 && distance < 3) cost += 0.5f * (1 - distance / 3); // keeps away from crowds
  }
  // The cost grows towards the centre of the area, so that the shortest way out is the cheapest.
  for (const DangerZone& zone : sight.dangerZones)
    if (const float depth = zone.depth(position); depth > 0) cost += 6 + 6 * depth;
  for (const vec2 wall : sight.walls)
    if (glm::distance(position, wall) < 0.9f) cost += 10;
  return cost;
}

float costOf(const Sight& sight, vec2 direction) {
  float cost = 0;
  vec2 position = sight.heroPosition;
  for (const float seconds : kLookAheadTimes) {
    position = sight.heroPosition + direction * sight.heroSpeed * seconds;
    cost += costAt(sight, position, seconds);
  }
  for (const vec2 star : sight.stars) cost -= 2 / (1 + glm::distance(position, star));
  return sight.goal ? cost + sight.goalWeight * glm::distance(position, *sight.goal) : cost;
}

vec2 bestDirection(const Sight& sight) {
  vec2 best(0);
  float lowestCost = costOf(sight, best) - 0.05f; // stands still unless moving is clearly better
  for (int i = 0; i < kDirections; ++i) {
    const float angle = 2 * kPi * static_cast<float>(i) / kDirections;
    const vec2 direction(cosine(angle), sine(angle));
    const float cost = costOf(sight, direction);
    if (cost < lowestCost) lowestCost = cost, best = direction;
  }
  return best;
}

} // namespace

void BattleBot::steer(World& battle, float seconds) {
  time_ += seconds;
  if (time_ >= nextLookTime_) {
    nextLookTime_ = time_ + kLookInterval;
    const float reactionTime = random_.range(kMinReactionTime, kMaxReactionTime) - kPracticeSpeedUp * practice_;
    plannedMoves_.push_back({time_ + reactionTime, bestDirection(look(battle, practice_))});
  }
  while (!plannedMoves_.empty() && plannedMoves_.front().time <= time_) {
    const vec2 direction = plannedMoves_.front().direction;
    const bool standsStill = direction == vec2(0);
    MoveStick::Mode = standsStill ? EMoveJoyMode::None : EMoveJoyMode::Walk;
    MoveStick::Direction = direction;
    MoveStick::Percent = standsStill ? 0 : 1;
    plannedMoves_.erase(plannedMoves_.begin());
  }
}

int BattleBot::chooseSkill(const std::vector<int>& skills, const std::vector<int>& learned) {
  if (random_.unit() < 0.5f) return skills[random_.index(static_cast<uint32_t>(skills.size()))];
  // Prefers skills of classes that the hero has already, then rare ones.
  const auto preference = [&](int id) {
    const SkillSelectDeploy* row = SkillSelectDeploy::GetDeploy(id);
    if (!row) return 0;
    // Always continues to collect the shards of a skill, because a single shard has no effect.
    const bool isPreferred = row->IsDebris || std::ranges::any_of(learned, [&](int old) {
                               const SkillSelectDeploy* other = SkillSelectDeploy::GetDeploy(old);
                               return other && other->Class == row->Class && row->Class > 0;
                             });
    return row->Rarity + (isPreferred ? 10 : 0);
  };
  return *std::ranges::max_element(skills, {}, preference);
}
