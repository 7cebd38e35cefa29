/*
 * Keeps entries in a list and two indexes that share the same objects, so adding and removing must
 * update all three.
 */
#include "game/meta/data/inventory.h"

#include <algorithm>

void Inventory::push_back(const value_type& entry) {
  entries_.push_back(entry);
  // If the eid is already present, the earlier entry stays in this index.
  byEid_.try_emplace(entry->eid, entry);
  byItem_[entry->itemId].push_back(entry);
}

void Inventory::remove(const ItemStruct& entry) {
  const int itemId = entry.itemId;
  const auto isEntry = [removed = &entry](const value_type& candidate) { return candidate.get() == removed; };
  // Compares addresses, so another entry with the same eid keeps its place.
  if (isEntry(byEid(entry.eid))) byEid_.erase(entry.eid);
  std::erase_if(byItem_[itemId], isEntry);
  std::erase_if(entries_, isEntry);
}

Inventory::value_type Inventory::byEid(int eid) const {
  const auto found = byEid_.find(eid);
  return found == byEid_.end() ? nullptr : found->second;
}

const std::vector<Inventory::value_type>& Inventory::byItemId(int itemId) const {
  static const std::vector<value_type> none;
  const auto found = byItem_.find(itemId);
  return found == byItem_.end() ? none : found->second;
}
