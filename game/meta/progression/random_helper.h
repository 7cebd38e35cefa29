// Chance in the lobby: rewards, shops, wheels, and where coins fly.
#pragma once

#include "engine/base/random.h"

#include <deque>
#include <functional>
#include <utility>
#include <vector>

struct RandomHelper {
  // Tests set both. What stands in Draws comes next, one number for each draw, or the nearest one that its range
  // allows; then chance goes on.
  static engine::Random Generator;
  static std::deque<float> ForcedDraws;

  static int RandomInt(int min, int max);         // below max; min when they are equal
  static float randomFloat(float min, float max); // both included
  static bool randomHalf() { return randomFloat(0, 1) < 0.5f; }

  template<class T> static std::vector<T> ShuffleList(std::vector<T> list) {
    for (int n = static_cast<int>(list.size()); n > 1; --n) std::swap(list[n - 1], list[RandomInt(0, n)]);
    return list;
  }

  // One of the rows, by the weight that a column or a function gives each of them. Null without rows.
  template<class Pointer, class Weight>
  static Pointer randProb(const std::vector<Pointer>& rows, const Weight& weight) {
    std::vector<float> weights;
    for (const Pointer& row : rows) weights.push_back(std::invoke(weight, *row));
    const int drawn = pickIndex(weights);
    return drawn < 0 ? nullptr : rows[drawn];
  }
  // By their column "prob".
  template<class Pointer> static Pointer randProb(const std::vector<Pointer>& rows) {
    return randProb(rows, [](const auto& row) { return row.prob; });
  }

private:
  static int pickIndex(const std::vector<float>& weights); // -1, after a log line, for none
};
