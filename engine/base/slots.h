// Values that lie side by side and are named by handles which die with them.
#pragma once

#include <cstddef>
#include <cstdint>
#include <utility>
#include <vector>

namespace engine {

// All zero: none.
template<class T> struct Handle {
  uint32_t index = 0, age = 0;
  explicit operator bool() const { return index != 0; }
  friend bool operator==(Handle, Handle) = default;
};

// Removing moves the last value into the gap: the order depends on the history alone, references do not last.
template<class T> class Slots {
public:
  Handle<T> add(T value) {
    uint32_t index = free_;
    if (index != 0) free_ = places_[index].at;
    else {
      index = static_cast<uint32_t>(places_.size());
      places_.emplace_back();
    }
    places_[index].at = static_cast<uint32_t>(values_.size());
    values_.push_back(std::move(value));
    handles_.push_back({index, places_[index].age});
    return handles_.back();
  }
  // Null when the value is gone.
  T* get(Handle<T> handle) {
    const uint32_t at = find(handle);
    return at == kNone ? nullptr : &values_[at];
  }
  const T* get(Handle<T> handle) const { return const_cast<Slots*>(this)->get(handle); }
  bool remove(Handle<T> handle) {
    const uint32_t at = find(handle);
    if (at == kNone) return false;
    T removed = std::move(values_[at]); // ends last, when the slots are in order again
    if (at + 1 != values_.size()) {
      values_[at] = std::move(values_.back());
      handles_[at] = handles_.back();
      places_[handles_[at].index].at = at;
    }
    values_.pop_back();
    handles_.pop_back();
    places_[handle.index] = {free_, handle.age + 1};
    free_ = handle.index;
    return true;
  }
  void clear() {
    while (!handles_.empty()) remove(handles_.back());
  }

  std::size_t size() const { return values_.size(); }
  bool empty() const { return values_.empty(); }
  T& operator[](std::size_t i) { return values_[i]; }
  const T& operator[](std::size_t i) const { return values_[i]; }
  Handle<T> handle(std::size_t i) const { return handles_[i]; }
  auto begin() { return values_.begin(); }
  auto end() { return values_.end(); }
  auto begin() const { return values_.begin(); }
  auto end() const { return values_.end(); }

private:
  struct Place {
    uint32_t at = 0; // of the value, or the next free place
    uint32_t age = 0;
  };
  static constexpr uint32_t kNone = ~0u;

  uint32_t find(Handle<T> handle) const {
    if (handle.index == 0 || handle.index >= places_.size() || places_[handle.index].age != handle.age) return kNone;
    return places_[handle.index].at;
  }

  std::vector<T> values_;
  std::vector<Handle<T>> handles_;
  std::vector<Place> places_{1}; // the first stands for none
  uint32_t free_ = 0;
};

} // namespace engine
