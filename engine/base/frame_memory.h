// Memory that is valid until the end of the frame, and a list that uses it.
#pragma once

#include <cstddef>
#include <cstring>
#include <span>
#include <type_traits>
#include <utility>

namespace engine {

// Returns uninitialised memory, aligned to 16 bytes, that stays valid until the end of the frame.
void* frameMemory(std::size_t bytes);
// Frees all frame memory. Called at the end of each frame.
void clearFrameMemory();

// A growable list in frame memory. Must not outlive the frame.
template<class T> class FrameList {
  static_assert(std::is_trivially_copyable_v<T> && std::is_trivially_destructible_v<T>);

public:
  FrameList() = default;
  explicit FrameList(std::size_t capacity) { reserve(capacity); }
  FrameList(const FrameList&) = delete;
  FrameList& operator=(const FrameList&) = delete;
  FrameList(FrameList&& other) noexcept { swap(other); }
  FrameList& operator=(FrameList&& other) noexcept {
    swap(other);
    return *this;
  }

  T& push(T item) {
    if (size_ == capacity_) reserve(capacity_ == 0 ? 16 : 2 * capacity_);
    return *new (items_ + size_++) T(item);
  }
  // Removes an item. The others keep their order.
  void removeAt(std::size_t i) {
    for (--size_; i < size_; ++i) items_[i] = items_[i + 1];
  }
  void clear() { size_ = 0; }
  void reserve(std::size_t capacity) {
    if (capacity <= capacity_) return;
    T* const items = static_cast<T*>(frameMemory(capacity * sizeof(T)));
    if (size_ != 0) std::memcpy(static_cast<void*>(items), items_, size_ * sizeof(T));
    items_ = items;
    capacity_ = capacity;
  }

  std::size_t size() const { return size_; }
  bool empty() const { return size_ == 0; }
  T& operator[](std::size_t i) { return items_[i]; }
  const T& operator[](std::size_t i) const { return items_[i]; }
  T& back() { return items_[size_ - 1]; }
  T* begin() { return items_; }
  T* end() { return items_ + size_; }
  const T* begin() const { return items_; }
  const T* end() const { return items_ + size_; }
  // Stays valid until the end of the frame, even if the list is destroyed before.
  std::span<const T> span() const { return {items_, size_}; }

private:
  void swap(FrameList& other) {
    std::swap(items_, other.items_);
    std::swap(size_, other.size_);
    std::swap(capacity_, other.capacity_);
  }

  T* items_ = nullptr;
  std::size_t size_ = 0, capacity_ = 0;
};

} // namespace engine
