#include "game/meta/progression/random_helper.h"

#include "engine/base/json.h"
#include "game/shell/dbg.h"

#include <algorithm>
#include <random>

engine::Random RandomHelper::Generator = engine::Random::seeded(std::random_device()());
std::deque<float> RandomHelper::ForcedDraws;

namespace {

float popForcedDraw() {
  const float drawn = RandomHelper::ForcedDraws.front();
  RandomHelper::ForcedDraws.pop_front();
  return drawn;
}

} // namespace

int RandomHelper::RandomInt(int min, int max) {
  if (min == max) return min;
  return ForcedDraws.empty() ? Generator.range(min, max) : std::clamp(static_cast<int>(popForcedDraw()), min, max - 1);
}

float RandomHelper::randomFloat(float min, float max) {
  constexpr uint32_t kSteps = 1 << 24;
  if (!ForcedDraws.empty()) return std::clamp(popForcedDraw(), min, max);
  return min + (max - min) * (static_cast<float>(Generator.index(kSteps + 1)) / kSteps);
}

// Divides the range from 0 to the sum of all weights into one section per row, as long as the row's weight. Picks the
// row whose section contains a random number. A number on the border of two sections belongs to the first one.
int RandomHelper::pickIndex(const std::vector<float>& weights) {
  float sum = 0;
  for (const float weight : weights) sum += weight;
  const float randomPoint = randomFloat(0, sum);
  float end = 0;
  for (std::size_t i = 0; i < weights.size(); ++i)
    if (randomPoint <= (end += weights[i])) return static_cast<int>(i);
  Dbg::LogError("rand prob error:" + engine::toJson(weights));
  return -1;
}
