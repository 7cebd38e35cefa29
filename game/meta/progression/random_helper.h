// Chance in the lobby: rewards, shops, wheels, and where coins fly.
#pragma once

#include "engine/base/random.h"
#include "game/shell/dbg.h"

#include <random>
#include <utility>
#include <vector>

struct RandomHelper {
  static inline engine::Random Source = engine::Random::seeded(std::random_device()()); // tests set it

  static int RandomInt(int min, int max) { return min == max ? min : Source.range(min, max); } // below max
  static float randomFloat(float min, float max) { return Source.range(min, max); }
  static bool randomHalf() { return Source.unit() < 0.5f; }

  template<class T> static std::vector<T> ShuffleList(std::vector<T> list) {
    for (int n = static_cast<int>(list.size()); n > 1; --n) std::swap(list[n - 1], list[RandomInt(0, n)]);
    return list;
  }

  // One of the rows, by their weights.
  template<class Row> static const Row* randProb(const std::vector<const Row*>& rows) {
    float sum = 0;
    for (const Row* row : rows) sum += row->prob;
    float drawn = randomFloat(0, sum);
    for (const Row* row : rows)
      if ((drawn -= row->prob) <= 0) return row;
    Dbg::LogError("rand prob error: " + std::to_string(rows.size()) + " rows");
    return nullptr;
  }
};
