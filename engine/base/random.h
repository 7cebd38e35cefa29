// The game's random number generator, a xorshift32. Its state is a single number, so that a seed reproduces all
// results.
#pragma once

#include "engine/base/types.h"

#include <bit>
#include <cstdint>

namespace engine {

struct Random {
  uint32_t state = 1;

  // Returns a generator for any seed. Hashes the seed, because xorshift32 needs a state other than 0 with mixed bits.
  static Random seeded(uint32_t seed) {
    uint32_t hash = seed + 62;
    hash = (hash ^ 61) ^ (hash >> 16);
    hash *= 9;
    hash ^= hash >> 4;
    hash *= 0x27D4EB2D;
    hash ^= hash >> 15;
    Random random{hash == 0 ? 0x9E3779B9u : hash};
    random.raw();
    return random;
  }

  // Returns the current state, then advances it.
  uint32_t raw() {
    const uint32_t drawn = state;
    state ^= state << 13;
    state ^= state >> 17;
    state ^= state << 5;
    return drawn;
  }
  // Returns a number in [0, count).
  uint32_t index(uint32_t count) { return static_cast<uint32_t>((uint64_t{raw()} * count) >> 32); }
  // Returns a number in [min, max).
  int32_t range(int32_t min, int32_t max) {
    const uint32_t width = static_cast<uint32_t>(max) - static_cast<uint32_t>(min);
    return static_cast<int32_t>(static_cast<uint32_t>(min) + index(width));
  }
  // Returns a number in [0, 1).
  float unit() { return std::bit_cast<float>(0x3F800000u | (raw() >> 9)) - 1.0f; }
  float range(float min, float max) { return unit() * (max - min) + min; }
  vec2 range(vec2 min, vec2 max) {
    const float x = range(min.x, max.x);
    return {x, range(min.y, max.y)};
  }
};

} // namespace engine
