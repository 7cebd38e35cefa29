// Random numbers for the lobby: rewards, shop, prize wheel, and the paths of flying coins.
#pragma once

#include "engine/base/random.h"

#include <deque>
#include <functional>
#include <utility>
#include <vector>

struct RandomHelper {
  static engine::Random Generator;      // used while ForcedDraws is empty
  static std::deque<float> ForcedDraws; // for tests: the next results, each clamped to the requested range

  static int RandomInt(int min, int max);         // min to max - 1; min if both are equal
  static float randomFloat(float min, float max); // both included
  static bool randomHalf() { return randomFloat(0, 1) < 0.5f; }

  template<class T> static std::vector<T> ShuffleList(std::vector<T> list) {
    for (int n = static_cast<int>(list.size()); n > 1; --n) std::swap(list[n - 1], list[RandomInt(0, n)]);
    return list;
  }

  // Picks a random row by weight. `weight` is the column with the weights, or a function of the row. Returns null if
  // there are no rows.
  template<class Pointer, class Weight>
  static Pointer randProb(const std::vector<Pointer>& rows, const Weight& weight) {
    std::vector<float> weights;
    for (const Pointer& row : rows) weights.push_back(std::invoke(weight, *row));
    const int drawn = pickIndex(weights);
    return drawn < 0 ? nullptr : rows[drawn];
  }
  // Picks a random row. The column "prob" contains the weights.
  template<class Pointer> static Pointer randProb(const std::vector<Pointer>& rows) {
    return randProb(rows, [](const auto& row) { return row.prob; });
  }

private:
  static int pickIndex(const std::vector<float>& weights); // logs an error and returns -1 if there are no weights
};
