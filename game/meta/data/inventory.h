// What a player owns, in the order in which he got it. A full inventory answers as fast as an empty one.
#pragma once

#include "engine/base/json.h"
#include "game/meta/data/item_struct.h"

#include <memory>
#include <unordered_map>
#include <vector>

// An entry keeps its eid and its item as long as it is here.
class Inventory {
public:
  using value_type = std::shared_ptr<ItemStruct>;

  void push_back(const value_type& entry);
  void remove(const ItemStruct& entry);
  template<class Test> void removeIf(Test test) {
    const std::vector<value_type> before = entries_;
    for (const value_type& entry : before)
      if (test(*entry)) remove(*entry);
  }
  void clear() { *this = {}; }
  void reserve(std::size_t count) { entries_.reserve(count); }

  value_type byEid(int eid) const; // null for none
  // All that are of one item: one at most, except for chips.
  const std::vector<value_type>& byItemId(int itemId) const;

  std::size_t size() const { return entries_.size(); }
  bool empty() const { return entries_.empty(); }
  const value_type& operator[](std::size_t index) const { return entries_[index]; }
  auto begin() const { return entries_.begin(); }
  auto end() const { return entries_.end(); }

private:
  std::vector<value_type> entries_;
  std::unordered_map<int, value_type> byEid_;
  std::unordered_map<int, std::vector<value_type>> byItem_;
};

template<> inline constexpr bool engine::json::isList<Inventory> = true; // in stored records
