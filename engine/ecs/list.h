// A growable list as a component. Its memory comes from the block pool, so that a running battle makes no system
// allocations.
#pragma once

#include "engine/base/block_pool.h"

#include <cstddef>
#include <cstdint>
#include <cstring>
#include <initializer_list>
#include <new>
#include <type_traits>
#include <utility>

namespace engine {

// Keeps `size_` constructed items at the front of one block and owns that block. A push into a
// full list goes through reallocate, which relocates the items, frees the old block and takes the
// new capacity from the block size. Pointers and references to items therefore last only until the
// list grows. Copies duplicate the items, while moves and assignments exchange the three fields.
template<class B> struct List {
  using value_type = B;
  using const_iterator = const B*;

  List() = default;
  List(std::initializer_list<B> items) {
    for (const B& item : items) push(item);
  }
  List(const List& other) {
    if (other.size_ != 0) reallocate(other.size_);
    for (const B& item : other) push(item);
  }
  List(List&& other) noexcept { swap(other); }
  List& operator=(List other) noexcept {
    swap(other);
    return *this;
  }
  ~List() {
    clear();
    if (items_ != nullptr) freeBlock(items_, capacity_ * sizeof(B));
  }

  // `item` is a copy, so pushing an item of the same list works even if reallocate moves the
  // original.
  B& push(B item = {}) {
    if (size_ == capacity_) reallocate(2 * size_);
    return *new (items_ + size_++) B(std::move(item));
  }
  // Like `push`, but also destroys `item`.
  void pushRelocated(B& item) {
    // After grow there is room, so its second call of pushRelocated takes the path below.
    if (size_ == capacity_) return grow(item);
    new (items_ + size_++) B(std::move(item));
    item.~B();
  }
  // Removes an item. The others keep their order.
  void removeAt(std::size_t i) {
    // `i` must be a valid index. Removing 1 of 4 items shifts items 2 and 3 down, then destroys
    // the moved-from last one.
    for (; i + 1 < size_; ++i) items_[i] = std::move(items_[i + 1]);
    items_[--size_].~B();
  }
  // Destroys all items, but keeps the memory for new ones.
  void clear() {
    if constexpr (!std::is_trivially_destructible_v<B>)
      for (uint32_t i = size_; i-- > 0;) items_[i].~B();
    size_ = 0;
  }

  std::size_t size() const { return size_; }
  bool empty() const { return size_ == 0; }
  B& operator[](std::size_t i) { return items_[i]; }
  const B& operator[](std::size_t i) const { return items_[i]; }
  B& back() { return items_[size_ - 1]; }
  const B& back() const { return items_[size_ - 1]; }
  B* begin() { return items_; }
  B* end() { return items_ + size_; }
  const B* begin() const { return items_; }
  const B* end() const { return items_ + size_; }

private:
  void swap(List& other) {
    std::swap(items_, other.items_);
    std::swap(size_, other.size_);
    std::swap(capacity_, other.capacity_);
  }
  [[gnu::noinline]] void grow(B& item) {
    reallocate(2 * size_);
    pushRelocated(item);
  }
  void reallocate(uint32_t capacity) {
    // An empty list asks for 2 * 0 items, so the minimum of 4 gets it started.
    const std::size_t bytes = blockSize((capacity < 4 ? 4 : capacity) * sizeof(B));
    B* const items = static_cast<B*>(allocateBlock(bytes));
    if constexpr (std::is_trivially_copyable_v<B>) {
      if (size_ != 0) std::memcpy(static_cast<void*>(items), items_, size_ * sizeof(B));
    } else {
      for (uint32_t i = 0; i < size_; ++i) {
        new (items + i) B(std::move(items_[i]));
        items_[i].~B();
      }
    }
    if (items_ != nullptr) freeBlock(items_, capacity_ * sizeof(B));
    items_ = items;
    capacity_ = static_cast<uint32_t>(bytes / sizeof(B));
  }

  B* items_ = nullptr;
  uint32_t size_ = 0, capacity_ = 0;
};

} // namespace engine
