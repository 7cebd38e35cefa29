// The player's items in the order in which they were added, indexed by entry id and by item id.
#pragma once

#include "engine/base/json.h"
#include "game/meta/data/item_struct.h"

#include <memory>
#include <unordered_map>
#include <vector>

// The eid and itemId of an entry must not change while it is in the inventory, because both are indexed.
class Inventory {
public:
  using value_type = std::shared_ptr<ItemStruct>; // an inventory entry

  void push_back(const value_type& entry);
  void remove(const ItemStruct& entry);
  template<class Test> void removeIf(Test test) {
    const std::vector<value_type> snapshot = entries_;
    for (const value_type& entry : snapshot)
      if (test(*entry)) remove(*entry);
  }
  void clear() { *this = {}; }
  void reserve(std::size_t count) { entries_.reserve(count); }

  value_type byEid(int eid) const; // null if there is none
  // Returns all entries of an item. Only chips can have more than one.
  const std::vector<value_type>& byItemId(int itemId) const;

  std::size_t size() const { return entries_.size(); }
  bool empty() const { return entries_.empty(); }
  const value_type& operator[](std::size_t index) const { return entries_[index]; }
  auto begin() const { return entries_.begin(); }
  auto end() const { return entries_.end(); }

private:
  std::vector<value_type> entries_;                         // in the order in which they were added
  std::unordered_map<int, value_type> byEid_;               // by entry id
  std::unordered_map<int, std::vector<value_type>> byItem_; // by item id
};

template<> inline constexpr bool engine::json::isList<Inventory> = true; // serialized as a list
