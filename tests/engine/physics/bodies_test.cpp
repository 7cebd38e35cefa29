#include "engine/base/frame_memory.h"
#include "engine/base/random.h"
#include "engine/ecs/transform.h"
#include "engine/physics/bodies.h"

#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <gmock/gmock.h>

#include <algorithm>
#include <limits>

using namespace engine;
using testing::ElementsAre;
using testing::UnorderedElementsAreArray;

namespace {

constexpr uint32_t kMonsters = 1, kWalls = 2, kAll = ~0u;
constexpr uint8_t kCrowd = 0, kHero = 1, kFixedBody = 2;

struct CollisionBodies : testing::Test {
  World world;
  Bodies bodies;

  ~CollisionBodies() override { clearFrameMemory(); }
  Entity add(vec2 at, Body body, float scale = 1) {
    const Entity entity = world.create({});
    world.put(entity, LocalTransform{vec3(at, 7), scale});
    world.put(entity, body);
    return entity;
  }
  Entity circle(vec2 at, float radius, uint8_t group = kCrowd) { return add(at, {vec2(0), radius, kMonsters, group}); }
  Entity box(vec2 at, vec2 halfSize) { return add(at, {halfSize, 0, kWalls, kFixedBody}); }
  vec2 positionOf(Entity entity) { return vec2(world.get<LocalTransform>(entity)->position); }
};

std::vector<uint32_t> indicesOf(std::span<const Hit> hits) {
  std::vector<uint32_t> indices;
  for (const Hit& hit : hits) indices.push_back(hit.entity.index);
  return indices;
}

void expectHit(const Hit& hit, vec2 point, vec2 normal, float distance) {
  EXPECT_NEAR(hit.point.x, point.x, 1e-5);
  EXPECT_NEAR(hit.point.y, point.y, 1e-5);
  EXPECT_NEAR(hit.normal.x, normal.x, 1e-5);
  EXPECT_NEAR(hit.normal.y, normal.y, 1e-5);
  EXPECT_NEAR(hit.distance, distance, 1e-5);
}

TEST_F(CollisionBodies, HitsHavePointNormalAndDistance) {
  circle({3, 0}, 1);
  box({0, 3}, {2, 1});
  bodies.rebuild(world);
  expectHit(bodies.overlap(kMonsters, {1, 0}, 1).front(), {2, 0}, {-1, 0}, 1);
  expectHit(bodies.overlap(kMonsters, {3, 0.5f}, 0.1f).front(), {3, 0.5f}, {0, 1}, 0);
  expectHit(bodies.overlap(kMonsters, {3, 0}, 0.1f).front(), {3, 0}, {0, 1}, 0);
  expectHit(bodies.overlap(kWalls, {1, 1}, 1.5f).front(), {1, 2}, {0, -1}, 1);
  EXPECT_TRUE(bodies.overlap(kWalls, {1, 1}, 0.99f).empty());

  expectHit(bodies.sweep(kMonsters, {0, 0}, {9, 0}, 0.5f, 4).front(), {2, 0}, {-1, 0}, 1.5f);
  expectHit(bodies.sweep(kWalls, {1, -2}, {0, 1}, 0.5f, 9).front(), {1, 2}, {0, -1}, 3.5f);
  expectHit(bodies.sweep(kMonsters, {3, 0}, {1, 0}, 0.5f, 4).front(), {3, 0}, {-1, 0}, 0);
  expectHit(bodies.sweep(kMonsters, {1, 0}, {0, 0}, 1.5f, 4).front(), {2, 0}, {-1, 0}, 1);
  EXPECT_TRUE(bodies.sweep(kMonsters, {0, 0}, {1, 0}, 0.5f, 1.49f).empty());
  EXPECT_TRUE(bodies.sweep(kWalls, {4, 0.5f}, {-1, 1}, 0.3f, 0.1f).empty()) << "beside the corner";

  Hit nearest;
  ASSERT_TRUE(bodies.ray(kAll, {0, 0}, {1, 0}, std::numeric_limits<float>::infinity(), nearest));
  expectHit(nearest, {2, 0}, {-1, 0}, 2);
  ASSERT_TRUE(bodies.ray(kWalls, {-5, 2}, {1, 0}, 9, nearest)) << "along the face";
  expectHit(nearest, {-2, 2}, {-1, 0}, 3);
  EXPECT_FALSE(bodies.ray(kAll, {0, 3}, {0, 1}, 9, nearest)) << "from inside the wall";
}

TEST_F(CollisionBodies, QueriesMatchBruteForceSearch) {
  Random random = Random::seeded(5);
  std::vector<std::pair<Entity, Body>> all;
  for (int i = 0; i < 600; ++i) {
    Body body{vec2(0), random.range(0.1f, i % 50 == 0 ? 6.0f : 0.7f), 1};
    if (i % 7 == 0) body = {random.range(vec2(0.1f), vec2(i % 3 == 0 ? 9.0f : 0.8f)), 0, 1};
    all.emplace_back(add(random.range(vec2(-50), vec2(50)), body), body);
  }
  const auto distance = [&](const std::pair<Entity, Body>& one, vec2 from) {
    const vec2 beyondBox = glm::abs(from - positionOf(one.first)) - one.second.halfSize;
    return glm::length(glm::max(beyondBox, vec2(0))) - one.second.radius;
  };
  bodies.rebuild(world);
  ASSERT_EQ(bodies.count(), 600);
  for (int i = 0; i < 300; ++i) {
    const vec2 from = random.range(vec2(-60), vec2(60));
    const vec2 path = random.range(vec2(-1), vec2(1)) * (i % 10 == 0 ? 200.0f : 8.0f);
    const float radius = random.range(0.0f, 3.0f), length = glm::length(path);
    std::vector<uint32_t> near, onPath;
    for (const auto& one : all) {
      if (distance(one, from) <= radius) near.push_back(one.first.index);
      float closest = distance(one, from);
      for (float t = 0; t <= 1 && closest > radius; t += std::max(0.9f * (closest - radius), 1e-4f) / length)
        closest = distance(one, from + path * t);
      if (closest <= radius) onPath.push_back(one.first.index);
    }
    EXPECT_THAT(indicesOf(bodies.overlap(1, from, radius)), UnorderedElementsAreArray(near));
    EXPECT_THAT(indicesOf(bodies.sweep(1, from, path, radius, length)), UnorderedElementsAreArray(onPath));
    Hit nearest;
    if (bodies.ray(1, from, path, length, nearest)) {
      for (const Hit& hit : bodies.sweep(1, from, path, 0, length))
        EXPECT_TRUE(hit.distance == 0 || hit.distance >= nearest.distance);
    }
  }
}

TEST_F(CollisionBodies, IgnoresDestroyedAndNonFiniteBodies) {
  const Entity kept = circle({0, 0}, 1), marked = circle({0, 0}, 1);
  circle({std::numeric_limits<float>::quiet_NaN(), 0}, 1);
  circle({0, std::numeric_limits<float>::infinity()}, 1);
  world.markForDestroy(marked);
  add({0, 0}, {vec2(0), 1, kWalls});
  bodies.rebuild(world);
  EXPECT_EQ(bodies.count(), 2);
  EXPECT_THAT(indicesOf(bodies.overlap(kMonsters, {0, 0}, 1)), ElementsAre(kept.index));
}

// kRules[a][b] says how bodies of group a keep away from those of group b.
constexpr SeparationRule kRules[8][8] = {
    {{1, 1}, {0.75f, 0}, {1, 1}}, // crowd: stays apart, comes close to a hero, walks round fixed bodies
    {{0, 0}, {0, 0}, {0, 0.9f}},  // hero: only blocked by fixed bodies
};

TEST_F(CollisionBodies, CrowdSpreadsDeterministically) {
  const auto run = [&](World& world, std::vector<Entity>& crowd) {
    for (int i = 0; i < 200; ++i) {
      crowd.push_back(world.create({}));
      world.put(crowd.back(), LocalTransform{{i % 20 * 0.1f, i / 20 * 0.1f, 0}});
      if (i % 10 == 0) world.get<LocalTransform>(crowd.back())->position = vec3(0);
      world.put(crowd.back(), Body{vec2(0), 0.5f, kMonsters, kCrowd});
    }
    float farthest = 0;
    for (int frame = 0; frame < 400; ++frame) {
      std::vector<vec2> before;
      for (const Entity one : crowd) before.push_back(vec2(world.get<LocalTransform>(one)->position));
      bodies.rebuild(world);
      bodies.separate(world, kRules);
      for (std::size_t i = 0; i < crowd.size(); ++i)
        farthest = std::max(farthest, glm::distance(before[i], vec2(world.get<LocalTransform>(crowd[i])->position)));
    }
    EXPECT_LE(farthest, 0.1251f);
  };
  World secondWorld;
  std::vector<Entity> first, second;
  run(world, first);
  float closest = 9;
  for (const Entity a : first)
    for (const Entity b : first)
      if (a != b) closest = std::min(closest, glm::distance(positionOf(a), positionOf(b)));
  EXPECT_GT(closest, 0.9f);
  run(secondWorld, second);
  for (std::size_t i = 0; i < first.size(); ++i)
    EXPECT_EQ(positionOf(first[i]), vec2(secondWorld.get<LocalTransform>(second[i])->position));
}

TEST_F(CollisionBodies, FixedBodiesPushOutInOneStep) {
  const Entity hero = circle({0, 0}, 0.5f, kHero), nearHero = circle({0.1f, 0}, 0.4f),
               fixedBody = circle({0, 2}, 1, kFixedBody);
  const Entity overlapping = circle({0, 3}, 0.5f);
  bodies.rebuild(world);
  bodies.separate(world, kRules);
  EXPECT_EQ(positionOf(hero), vec2(0, 0));
  EXPECT_EQ(positionOf(fixedBody), vec2(0, 2));
  EXPECT_NEAR(positionOf(nearHero).x, 0.3f, 1e-5);
  EXPECT_NEAR(positionOf(overlapping).y, 3.5f, 1e-5);
  EXPECT_EQ(world.get<LocalTransform>(overlapping)->position.z, 7) << "z is left alone";
  EXPECT_EQ(indicesOf(bodies.overlap(kMonsters, {0, 3.9f}, 0.1f)), std::vector{overlapping.index})
      << "the grid has the new positions";
}

// A body inside a ring of walls must stay inside, however fast it runs, and also in the corners.
TEST_F(CollisionBodies, FastRunnerCannotLeaveACage) {
  const auto addRing = [&](float size, float innerHalfWidth) { // a ring of boxes of this size around the origin
    for (float x = -innerHalfWidth - size / 2; x <= innerHalfWidth + size; x += size)
      for (const float y : {-innerHalfWidth - size / 2, innerHalfWidth + size / 2})
        box({x, y}, vec2(size / 2)), box({y, x}, vec2(size / 2));
  };
  const struct {
    float size;
    SeparationRule rule;
  } cages[] = {{1, {0, 0.9f}}, {5, {1, 1}}};
  for (const auto& [size, rule] : cages) {
    SeparationRule rules[8][8]{};
    rules[kHero][kFixedBody] = rule;
    addRing(size, 5);
    const Entity runner = circle({0, 0}, 0.4f, kHero);
    Random random = Random::seeded(1);
    float farthest = 0;
    for (int frame = 0; frame < 5000; ++frame) {
      bodies.rebuild(world);
      bodies.separate(world, rules);
      farthest = std::max({farthest, std::abs(positionOf(runner).x), std::abs(positionOf(runner).y)});
      // Runs into a corner for a while, then in random directions, and sometimes jumps far in a single frame.
      const int corner = frame / 50;
      const vec2 direction =
          frame % 50 < 40 ? vec2(corner % 2 ? 1 : -1, corner % 4 < 2 ? 1 : -1) : random.range(vec2(-1), vec2(1));
      world.get<LocalTransform>(runner)->position +=
          vec3(direction * (frame % 50 == 49 ? 20.0f : random.range(0.01f, 1.5f)), 0);
    }
    EXPECT_NEAR(farthest, size == 1 ? 5.05f : 4.6f, 1e-4f);
    for (const uint32_t layer : {kMonsters, kWalls}) {
      bodies.rebuild(world);
      for (const Hit& hit : bodies.overlap(layer, {0, 0}, 99)) world.destroy(hit.entity);
    }
  }
}

TEST_F(CollisionBodies, SlidesSmoothlyAlongAdjacentBoxes) {
  for (int i = 0; i < 40; ++i) box({0.5f + i, 0}, {0.5f, 0.5f});
  for (const uint8_t group : {kHero, kCrowd}) {
    const float surface = group == kHero ? 0.45f : 1.0f;
    const Entity slider = circle({2, surface}, 0.5f, group);
    for (int frame = 0; frame < 600; ++frame) {
      world.get<LocalTransform>(slider)->position += vec3(0.05f, -0.05f, 0);
      bodies.rebuild(world);
      bodies.separate(world, kRules);
      ASSERT_NEAR(positionOf(slider).x, 2 + 0.05f * (frame + 1), 1e-3);
      ASSERT_NEAR(positionOf(slider).y, surface, 1e-5);
    }
    world.destroy(slider);
  }
  const Entity runner = circle({1.0f, 0.45f}, 0.5f, kHero);
  for (int frame = 0; frame < 100; ++frame) {
    world.get<LocalTransform>(runner)->position.y -= 0.05f;
    bodies.rebuild(world);
    bodies.separate(world, kRules);
  }
  EXPECT_NEAR(positionOf(runner).y, 0.45f, 1e-5) << "no gap between adjacent boxes";
}

} // namespace
