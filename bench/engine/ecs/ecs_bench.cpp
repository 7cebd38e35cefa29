// Compares the entity operations of a busy battle with the same work on plain arrays.
#include "bench/goals.h"
#include "engine/base/random.h"
#include "engine/ecs/world.h"

#include <utility>

using namespace engine;

namespace {

constexpr int kCount = 4000;

struct Placement {
  vec3 position{0};
  float rotation = 0;
};
struct Motion {
  vec3 speed{1, 2, 3};
  float drag = 0.5f;
};
struct Life {
  float remaining = 100, loss = 0.001f;
};
struct Dash {
  vec3 speed{1, 2, 0};
  float travelled = 0, remaining = 1e9f;
};
struct Request {
  int id = 0;
  float amount = 0, duration = 0;
};

void moveAndAge(Placement& placement, const Motion& motion, Life& life) {
  placement.position += motion.speed * 0.016f;
  life.remaining -= life.loss;
}

void advanceDash(Dash& dash) {
  const float distance = std::sqrt(glm::dot(dash.speed, dash.speed)) * 0.016f;
  dash.travelled += distance;
  dash.remaining -= distance;
}

std::vector<int> shuffled(int count, uint32_t seed) {
  std::vector<int> order(static_cast<std::size_t>(count));
  for (int i = 0; i < count; ++i) order[static_cast<std::size_t>(i)] = i;
  Random random = Random::seeded(seed);
  for (std::size_t i = order.size(); i > 1; --i) std::swap(order[i - 1], order[random.index(static_cast<uint32_t>(i))]);
  return order;
}

struct Crowd {
  World world;
  std::vector<Entity> entities;

  // With `randomOrder`, the components are stored in a different order than the entities.
  explicit Crowd(bool randomOrder = false) {
    for (int i = 0; i < kCount; ++i) entities.push_back(world.create({}));
    for (const int i : randomOrder ? shuffled(kCount, 1) : shuffled(0, 1)) world.put(entityAt(i), Placement{});
    for (const int i : randomOrder ? shuffled(kCount, 2) : shuffled(0, 1)) world.put(entityAt(i), Motion{});
    for (const Entity entity : entities) {
      if (!randomOrder) world.put(entity, Placement{});
      if (!randomOrder) world.put(entity, Motion{});
      world.put(entity, Life{});
      world.put(entity, Dash{}, false);
      world.put(entity, List<Request>{});
    }
  }
  Entity entityAt(int i) const { return entities[static_cast<std::size_t>(i)]; }
};

// ---- Loops

// Baseline of each3: the same loop over plain arrays.
void threeArrays(benchmark::State& state) {
  std::vector<Placement> placements(kCount);
  std::vector<Motion> motions(kCount);
  std::vector<Life> lives(kCount);
  for (auto _ : state) {
    for (std::size_t i = 0; i < kCount; ++i) moveAndAge(placements[i], motions[i], lives[i]);
    benchmark::ClobberMemory();
  }
}
BENCHMARK(threeArrays);

void loop(benchmark::State& state, bool randomOrder) {
  Crowd crowd(randomOrder);
  for (auto _ : state) {
    crowd.world.each<Placement, Motion, Life>(moveAndAge);
    benchmark::ClobberMemory();
  }
}
void each3(benchmark::State& state) { loop(state, false); }
void each3Mixed(benchmark::State& state) { loop(state, true); }
BENCHMARK(each3);
BENCHMARK(each3Mixed);

// Baseline of eachOfEightyOn: visits 80 elements of an array by index.
void eightyIndices(benchmark::State& state) {
  std::vector<Dash> dashes(kCount);
  std::vector<int> indices = shuffled(kCount, 3);
  indices.resize(80);
  std::sort(indices.begin(), indices.end());
  for (auto _ : state) {
    for (const int i : indices) advanceDash(dashes[static_cast<std::size_t>(i)]);
    benchmark::ClobberMemory();
  }
}
BENCHMARK(eightyIndices);

// Visits the 80 enabled components among 4000.
void eachOfEightyOn(benchmark::State& state) {
  Crowd crowd;
  std::vector<int> indices = shuffled(kCount, 3);
  indices.resize(80);
  for (const int i : indices) crowd.world.setEnabled<Dash>(crowd.entityAt(i), true);
  for (auto _ : state) {
    crowd.world.each<Dash>(advanceDash);
    benchmark::ClobberMemory();
  }
}
BENCHMARK(eachOfEightyOn);

// ---- Changing components

// Baseline of switchComponents: changes one byte for each entity, in random order.
void flipBytes(benchmark::State& state) {
  std::vector<uint8_t> on(kCount);
  const std::vector<int> order = shuffled(kCount, 4);
  for (auto _ : state) {
    for (const int i : order) on[static_cast<std::size_t>(i)] ^= 1;
    benchmark::ClobberMemory();
  }
}
BENCHMARK(flipBytes);

// Enables or disables a component of each entity, in random order.
void switchComponents(benchmark::State& state) {
  Crowd crowd;
  std::vector<Entity> order;
  for (const int i : shuffled(kCount, 4)) order.push_back(crowd.entityAt(i));
  bool on = true;
  for (auto _ : state) {
    for (const Entity entity : order) crowd.world.setEnabled<Dash>(entity, on);
    on = !on;
    benchmark::ClobberMemory();
  }
}
BENCHMARK(switchComponents);

// Baseline of appendElements: appends four elements to each of 4000 vectors.
void pushElements(benchmark::State& state) {
  std::vector<std::vector<Request>> lists(kCount);
  std::vector<int> order;
  for (uint32_t i = 0; i < 4; ++i)
    for (const int index : shuffled(kCount, 5 + i)) order.push_back(index);
  for (auto _ : state) {
    for (const int i : order) lists[static_cast<std::size_t>(i)].push_back({7, 1, 2});
    benchmark::ClobberMemory();
    for (auto& list : lists) list.clear();
  }
}
BENCHMARK(pushElements);

// Appends four elements to a list of each entity, through a command buffer.
void appendElements(benchmark::State& state) {
  Crowd crowd;
  std::vector<Entity> order;
  for (uint32_t i = 0; i < 4; ++i)
    for (const int index : shuffled(kCount, 5 + i)) order.push_back(crowd.entityAt(index));
  for (auto _ : state) {
    for (const Entity entity : order) crowd.world.frameEnd.append(entity, Request{7, 1, 2});
    crowd.world.playBack(crowd.world.frameEnd);
    benchmark::ClobberMemory();
    crowd.world.each<List<Request>>([](List<Request>& list) { list.clear(); });
  }
}
BENCHMARK(appendElements);

// ---- Creating and destroying entities

constexpr int kCreatedCount = 500;
// One of 40 component types, of 8 to 32 bytes.
template<int N> struct Part {
  float values[N % 4 * 2 + 2] = {N};
};
using Parts = std::make_integer_sequence<int, 40>;

// Baseline of makeEntities: appends 500 values to each of 40 arrays and removes them.
template<int... N> void copyArrays(benchmark::State& state, std::integer_sequence<int, N...>) {
  std::tuple<std::vector<Part<N>>...> arrays;
  for (auto _ : state) {
    for (int i = 0; i < kCreatedCount; ++i) (std::get<N>(arrays).push_back(Part<N>{}), ...);
    benchmark::ClobberMemory();
    for (int i = 0; i < kCreatedCount; ++i) (std::get<N>(arrays).pop_back(), ...);
  }
}
void fortyArrays(benchmark::State& state) { copyArrays(state, Parts{}); }
BENCHMARK(fortyArrays);

// Creates 500 entities with 40 components each and destroys them.
template<int... N> void makeEntities(benchmark::State& state, std::integer_sequence<int, N...>) {
  World world;
  Prototype prototype;
  (prototype.put(Part<N>{}), ...);
  std::vector<Entity> entities(kCreatedCount);
  for (auto _ : state) {
    for (Entity& entity : entities) entity = world.initEnd.create(prototype);
    world.playBack(world.initEnd);
    benchmark::ClobberMemory();
    for (const Entity entity : entities) world.frameEnd.destroy(entity);
    world.playBack(world.frameEnd);
  }
}
void copyAndDestroy(benchmark::State& state) { makeEntities(state, Parts{}); }
BENCHMARK(copyAndDestroy);

} // namespace

// "copy-destroy" may take 18 times as long as its baseline: a component also stores its owner, its row and whether it
// is enabled, so creating and destroying it touches four times the memory and takes four times as many steps.
GOALS({"each-3", "each3", "threeArrays", 3}, {"each-3-mixed", "each3Mixed", "threeArrays", 3.5},
      {"each-80-on", "eachOfEightyOn", "eightyIndices", 3}, {"switch", "switchComponents", "flipBytes", 6},
      {"append", "appendElements", "pushElements", 5}, {"copy-destroy", "copyAndDestroy", "fortyArrays", 18})
