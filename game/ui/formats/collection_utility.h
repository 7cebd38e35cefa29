// Small operations on vectors, sets and maps.
#pragma once

#include "game/meta/progression/random_helper.h"

#include <algorithm>
#include <functional>
#include <iterator>
#include <map>
#include <set>
#include <utility>
#include <vector>

struct CollectionUtility {
  // Pointers may be null.
  template<class Range> static bool NullOrEmpty(const Range* range) { return !range || std::ranges::empty(*range); }
  template<class T> static bool ArrayEqual(const std::vector<T>* x, const std::vector<T>* y) {
    return x && y ? *x == *y : x == y;
  }

  template<class T> static void Swap(std::vector<T>& dest, int left, int right) {
    std::swap(dest.at(static_cast<std::size_t>(left)), dest.at(static_cast<std::size_t>(right)));
  }
  template<class Range, class T> static bool Contains(const Range& range, const T& value) {
    return std::ranges::find(range, value) != std::ranges::end(range);
  }
  // Appends all elements of `src`.
  template<class T> static void Insert(std::vector<T>& dest, const std::vector<T>& src) {
    dest.insert(dest.end(), src.begin(), src.end());
  }
  // Removes the first match of each value from `dest`.
  template<class T> static void Remove(std::vector<T>& dest, const std::vector<T>& values) {
    for (const T& value : values)
      if (const auto found = std::ranges::find(dest, value); found != dest.end()) dest.erase(found);
  }
  template<class T> static std::vector<T> Without(std::vector<T> list, const std::vector<T>& values) {
    std::erase_if(list, [&](const T& element) { return Contains(values, element); });
    return list;
  }
  // Truncates the list, or appends default values.
  template<class T> static std::vector<T> Resize(std::vector<T> src, int length) {
    src.resize(static_cast<std::size_t>(length));
    return src;
  }
  // Replaces the contents of `dst`.
  template<class K, class V> static std::map<K, V>& Copy(std::map<K, V>& dst, const std::map<K, V>& src) {
    return dst = src;
  }
  template<class K, class V> static std::map<K, V> Clone(const std::map<K, V>& src) { return src; }
  // Returns the elements of `first` that are not in `second`.
  template<class T> static std::set<T> Except(const std::set<T>& first, const std::set<T>& second) {
    std::set<T> rest;
    std::ranges::set_difference(first, second, std::inserter(rest, rest.end()));
    return rest;
  }
  // Compares two sets: adds the elements that only `src` contains to `more`, and those that only `dst` contains to
  // `less`.
  template<class T>
  static void Different(const std::set<T>& src, const std::set<T>& dst, std::set<T>& more, std::set<T>& less) {
    more.merge(Except(src, dst));
    less.merge(Except(dst, src));
  }
  template<class T> static const T& Random(const std::vector<T>& list) {
    return list.at(static_cast<std::size_t>(RandomHelper::RandomInt(0, static_cast<int>(list.size()))));
  }
  template<class T> static std::size_t ArrayHash(const std::vector<T>& list) { // independent of the order
    std::size_t hash = 0;
    for (const T& element : list) hash ^= std::hash<T>()(element);
    return hash;
  }
};
