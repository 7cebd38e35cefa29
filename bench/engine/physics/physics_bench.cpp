// Compares the collision world with Box2D, which uses a tree and a solver for the same work.
#include "bench/goals.h"
#include "engine/base/frame_memory.h"
#include "engine/base/random.h"
#include "engine/ecs/transform.h"
#include "engine/physics/bodies.h"

#include <box2d/box2d.h>

#include <cmath>

using namespace engine;

namespace {

// The query benchmarks take the first kQueries entries of a list of kCount random positions, so
// kQueries must not exceed kCount.
constexpr int kCount = 4000, kQueries = 1000;
// At this radius, 4000 circles cover about 2011 square units: 49% of the sparse square of 64 by
// 64, and 74% of the dense one of 52 by 52.
constexpr float kRadius = 0.4f;

// Returns random positions in a square whose centre is the origin.
std::vector<vec2> randomPositions(float halfWidth) {
  // The fixed seed gives the same positions for the same half width, so both engines and the plain
  // copy work on identical circles.
  Random random = Random::seeded(3);
  std::vector<vec2> positions;
  for (int i = 0; i < kCount; ++i) positions.push_back(random.range(vec2(-halfWidth), vec2(halfWidth)));
  return positions;
}
// Half widths of the square areas in which the circles are placed. The dense area has just enough room for all circles.
constexpr float kSparseHalfWidth = 32, kDenseHalfWidth = 26;

struct Crowd {
  World world;
  Bodies bodies;

  explicit Crowd(float halfWidth) {
    for (const vec2 at : randomPositions(halfWidth)) {
      const Entity entity = world.create({});
      world.put(entity, LocalTransform{vec3(at, 0)});
      world.put(entity, Body{vec2(0), kRadius, 1});
    }
    // The overlap benchmark never calls rebuild itself and depends on this call, which must come
    // after all bodies have been put into the world.
    bodies.rebuild(world);
  }
};

struct Box2dCrowd {
  b2World world{b2Vec2(0, 0)};

  // With `solid` false the fixtures are sensors: queries still find them, but they do not push
  // each other. The query benchmark needs only that, while the stepping benchmark passes true.
  Box2dCrowd(float halfWidth, bool solid) {
    for (const vec2 at : randomPositions(halfWidth)) {
      b2BodyDef definition;
      definition.type = b2_dynamicBody;
      definition.position.Set(at.x, at.y);
      definition.linearDamping = 10;
      // Keeps resting bodies in the simulation, so a step does not become cheaper when part of the
      // crowd comes to rest.
      definition.allowSleep = false;
      definition.fixedRotation = true;
      b2CircleShape circle;
      circle.m_radius = kRadius;
      b2FixtureDef fixture;
      fixture.shape = &circle;
      fixture.density = 1;
      fixture.friction = 0;
      fixture.isSensor = !solid;
      // Box2D copies the shape, so the local circle may go out of scope. The b2World owns the
      // bodies and frees them.
      world.CreateBody(&definition)->CreateFixture(&fixture);
    }
  }
};

// ---- rebuild

// Baseline of `rebuild`: copies the position and the radius of each body.
void copyPlaces(benchmark::State& state) {
  struct Circle {
    vec2 at;
    float radius;
  };
  const std::vector<vec2> positions = randomPositions(kSparseHalfWidth);
  const std::vector<LocalTransform> transforms = [&] {
    std::vector<LocalTransform> transforms;
    for (const vec2 at : positions) transforms.push_back({vec3(at, 0)});
    return transforms;
  }();
  const std::vector<Body> bodies(kCount, Body{vec2(0), kRadius, 1});
  std::vector<Circle> circles(kCount);
  for (auto _ : state) {
    for (std::size_t i = 0; i < kCount; ++i)
      circles[i] = {vec2(transforms[i].position), bodies[i].radius * transforms[i].scale};
    // Nothing reads the circles afterwards. These two calls force the writes to happen; without
    // them the compiler could drop the loop.
    benchmark::DoNotOptimize(circles.data());
    benchmark::ClobberMemory();
  }
}
BENCHMARK(copyPlaces);

void rebuild(benchmark::State& state) {
  Crowd crowd(kSparseHalfWidth);
  for (auto _ : state) crowd.bodies.rebuild(crowd.world);
}
BENCHMARK(rebuild);

// ---- overlap

// Counts the bodies that touch a circle.
struct OverlapCounter : b2QueryCallback {
  b2CircleShape circle;
  int hits = 0;
  // QueryAABB only compares bounding boxes, so the exact test is needed here. For a query of
  // radius 2, a body at offset (2, 2) has an overlapping box, but its distance of 2.83 exceeds 2 +
  // 0.4. Returning true continues the query.
  bool ReportFixture(b2Fixture* fixture) override {
    const b2Transform circleTransform(circle.m_p, b2Rot(0));
    // The position is already in circleTransform. The copy stays at its own origin, because
    // otherwise the position would be added twice.
    b2CircleShape centredCircle;
    centredCircle.m_radius = circle.m_radius;
    hits +=
        b2TestOverlap(&centredCircle, 0, fixture->GetShape(), 0, circleTransform, fixture->GetBody()->GetTransform());
    return true;
  }
};

void queryBox2d(benchmark::State& state, float radius) {
  Box2dCrowd crowd(kSparseHalfWidth, false);
  const std::vector<vec2> positions = randomPositions(0.9f * kSparseHalfWidth);
  for (auto _ : state) {
    OverlapCounter counter;
    counter.circle.m_radius = radius;
    for (std::size_t i = 0; i < kQueries; ++i) {
      counter.circle.m_p.Set(positions[i].x, positions[i].y);
      b2AABB box;
      box.lowerBound = counter.circle.m_p - b2Vec2(radius, radius);
      box.upperBound = counter.circle.m_p + b2Vec2(radius, radius);
      crowd.world.QueryAABB(&counter, box);
    }
    benchmark::DoNotOptimize(counter.hits);
  }
}
void smallQueriesBox2d(benchmark::State& state) { queryBox2d(state, 0.1f); }
void largeQueriesBox2d(benchmark::State& state) { queryBox2d(state, 2); }
BENCHMARK(smallQueriesBox2d);
BENCHMARK(largeQueriesBox2d);

void overlap(benchmark::State& state, float radius) {
  Crowd crowd(kSparseHalfWidth);
  // The centres reach at most 28.8 from the origin on each axis. Even a query of radius 2
  // therefore ends at 30.8, inside the populated square of half width 32.
  const std::vector<vec2> positions = randomPositions(0.9f * kSparseHalfWidth);
  for (auto _ : state) {
    std::size_t hits = 0;
    for (std::size_t i = 0; i < kQueries; ++i) hits += crowd.bodies.overlap(1, positions[i], radius).size();
    benchmark::DoNotOptimize(hits);
    // Runs inside the timed loop, so clearing the memory counts as part of the cost of the 1000
    // queries.
    clearFrameMemory();
  }
}
void smallOverlaps(benchmark::State& state) { overlap(state, 0.1f); }
void largeOverlaps(benchmark::State& state) { overlap(state, 2); }
BENCHMARK(smallOverlaps);
BENCHMARK(largeOverlaps);

// ---- separate: pushes bodies apart while all run to the centre, like monsters

void stepBox2d(benchmark::State& state) {
  // The crowd is kept between iterations, so the bodies get closer together as the benchmark runs,
  // just as in `separate`.
  Box2dCrowd crowd(kDenseHalfWidth, true);
  for (auto _ : state) {
    for (b2Body* body = crowd.world.GetBodyList(); body != nullptr; body = body->GetNext()) {
      // The vector from the body to the origin, shortened to length 1. The velocity is set again
      // before each step, because damping and contacts change it.
      b2Vec2 direction = -body->GetPosition();
      direction.Normalize();
      body->SetLinearVelocity(direction);
    }
    crowd.world.Step(1 / 60.0f, 8, 3);
  }
}
BENCHMARK(stepBox2d);

// One frame of the crowd, used for both the timing and the overlap figures. The order matters:
// bodies move first, rebuild then takes in the new positions, and separate works on the rebuilt
// bodies.
void runToCentre(Crowd& crowd) {
  // Only the entry at [0][0] is given; the other 63 are value-initialized.
  static constexpr SeparationRule rules[8][8] = {{{1, 1}}};
  // Moves each body by 1/60, the distance for a speed of 1 in a frame at 60 Hz. A body exactly at
  // the origin has no direction and stays there.
  crowd.world.each<LocalTransform>(
      [](LocalTransform& transform) { transform.position -= normalizeOrZero(transform.position) / 60.0f; });
  crowd.bodies.rebuild(crowd.world);
  crowd.bodies.separate(crowd.world, rules);
}

void separate(benchmark::State& state) {
  Crowd crowd(kDenseHalfWidth);
  for (auto _ : state) runToCentre(crowd);
}
BENCHMARK(separate);

// The overlap of neighbouring bodies after the crowd has settled: mean and maximum, as fractions of their diameter.
struct Overlap {
  double mean = 0, worst = 0;
  Overlap() {
    Crowd crowd(kDenseHalfWidth);
    // 900 frames are 15 seconds at 60 Hz.
    for (int frame = 0; frame < 900; ++frame) runToCentre(crowd);
    std::vector<vec2> positions;
    crowd.world.each<LocalTransform>(
        [&](const LocalTransform& transform) { positions.push_back(vec2(transform.position)); });
    int pairs = 0;
    // Compares each pair once, almost 8 million in total, using plain distances so that the result
    // does not depend on the collision world being checked.
    for (std::size_t i = 0; i < positions.size(); ++i)
      for (std::size_t j = 0; j < i; ++j) {
        // Example: centres 0.6 apart with a diameter of 0.8 give 1 - 0.75 = 0.25. Pairs that only
        // touch or are apart give 0 or less and are left out, so they do not lower the mean.
        const double depth = 1 - glm::distance(positions[i], positions[j]) / (2 * kRadius);
        if (depth <= 0) continue;
        ++pairs;
        mean += depth;
        worst = std::max(worst, depth);
      }
    mean /= pairs;
  }
};
void reportOverlap(benchmark::State& state, double Overlap::*value) {
  // Being static, the costly simulation runs once, on the first call, and serves both benchmarks
  // and their repeated calls.
  static const Overlap settledOverlap;
  for (auto _ : state) {}
  state.counters["count"] = settledOverlap.*value;
}
void overlapOnAverage(benchmark::State& state) { reportOverlap(state, &Overlap::mean); }
void overlapAtWorst(benchmark::State& state) { reportOverlap(state, &Overlap::worst); }
BENCHMARK(overlapOnAverage);
BENCHMARK(overlapAtWorst);

} // namespace

// "rebuild" may take 12 times as long as the plain copy, because it also sorts the bodies and writes much more memory.
GOALS({"rebuild", "rebuild", "copyPlaces", 12}, {"overlap-0.1", "smallOverlaps", "smallQueriesBox2d", 0.1},
      {"overlap-2", "largeOverlaps", "largeQueriesBox2d", 0.25}, {"separate", "separate", "stepBox2d", 0.125},
      {"crowd-mean", "overlapOnAverage", "", 0.1}, {"crowd-worst", "overlapAtWorst", "", 0.4})
