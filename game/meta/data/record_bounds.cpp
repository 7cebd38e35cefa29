#include "game/meta/data/record_bounds.h"

#include "engine/base/json.h"
#include "game/meta/data/player_data.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <type_traits>

using namespace engine;

namespace {

constexpr int kMaxValue = 1'000'000'000;    // for integers; only item amounts may reach INT_MAX
constexpr int64_t kMaxTime = 4'102'444'800; // the year 2100
constexpr float kMaxFloat = 1e12f;          // for floats

struct Bounds {
  int minValue = 0;

  void apply(int& value) const { value = std::clamp(value, minValue, kMaxValue); }
  void apply(int64_t& time) const { time = std::clamp<int64_t>(time, 0, kMaxTime); }
  void apply(float& value) const { value = std::isfinite(value) ? std::clamp(value, -kMaxFloat, kMaxFloat) : 0; }
  // Leaves eid and itemId alone, because the inventory is indexed by them.
  void apply(ItemStruct& item) const {
    item.ct = std::max(item.ct, 0);
    apply(item.lv), apply(item.ra);
  }
  // Allows negative numbers in fights, because hearts may be below 0 after a hit.
  void apply(FightStruct& fight) const { Bounds{-kMaxValue}.applyFields(fight); }

  // todayCt is negative while bought attempts are left.
  void apply(ChallengeStruct& challenge) const {
    const int attemptsUsed = challenge.todayCt;
    applyFields(challenge);
    challenge.todayCt = std::clamp(attemptsUsed, -kMaxValue, kMaxValue);
  }

  template<class T> void apply(T& value) const {
    if constexpr (json::isNullable<std::remove_const_t<T>>) {
      if (value) apply(*value);
    } else if constexpr (json::isList<T>) {
      for (auto&& element : value) apply(element);
    } else if constexpr (Record<T>) {
      applyFields(value);
    }
  }
  template<class T> void applyFields(T& record) const {
    forEachField(record, [&](std::string_view, auto& field) { apply(field); });
  }
};

// Gives new ids to entries whose eid is too large, and repairs the counter for new eids.
void renumberEntries(PlayerData& data) {
  Inventory& items = data.items;
  int lastEid = 0;
  std::vector<Inventory::value_type> outOfRange;
  for (const auto& entry : items)
    if (entry->eid > kMaxValue) outOfRange.push_back(entry);
    else lastEid = std::max(lastEid, entry->eid);
  for (const auto& entry : outOfRange) {
    items.remove(*entry);
    entry->eid = ++lastEid;
    items.push_back(entry);
  }
  if (data.itemIdSeq >= kMaxValue) data.itemIdSeq = lastEid;
}

} // namespace

void RecordBounds::Apply(PlayerData& data) {
  Bounds().apply(data);
  renumberEntries(data);
}
void RecordBounds::Apply(FightStruct& fight) { Bounds().apply(fight); }
void RecordBounds::Apply(FightTempData& statistics) { Bounds().apply(statistics); }
