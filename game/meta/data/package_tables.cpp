/*
 * Builds rewards and row lists for packages and the festival. Package and gift rewards go through
 * makeItems, which drops empty columns, while a festival reward is built directly from one column
 * without that check. The row lists hold pointers into the tables, not copies.
 */
#include "game/meta/data/package_tables.h"

#include "game/meta/progression/items_system.h"

#include <algorithm>

std::vector<ItemStruct> PackageListDeploy::GetDrops() const {
  return makeItems({{reward1, count1}, {reward2, count2}, {reward3, count3}, {reward4, count4}, {reward5, count5}});
}

std::vector<ItemStruct> FirstRechargeDeploy::GetDrops() const {
  return makeItems({{reward1, count1}, {reward2, count2}, {reward3, count3}, {reward4, count4}});
}

std::vector<const ThreeDayPackageRewardDeploy*> ThreeDayPackageRewardDeploy::GetDeployList(int idx) {
  return Where([&](const ThreeDayPackageRewardDeploy& row) { return row.idx == idx; });
}

std::vector<ItemStruct> ThreeDayPackageRewardDeploy::GetDrops() const {
  return makeItems({{reward1, count1}, {reward2, count2}, {reward3, count3}, {reward4, count4}, {reward5, count5}});
}

// ---- the festival

std::vector<const FestivalRewardDeploy*> FestivalRewardDeploy::GetDeployList() {
  return SortedBy(&FestivalRewardDeploy::id);
}

// Each column other than Plus and Mid, Free included, gets reward1.
ItemStruct FestivalRewardDeploy::GetReward(EFestivalType column) const {
  if (column == EFestivalType::Plus) return ItemsSystem::newStruct(reward3, count3);
  if (column == EFestivalType::Mid) return ItemsSystem::newStruct(reward2, count2);
  return ItemsSystem::newStruct(reward1, count1);
}

std::vector<std::pair<int, std::vector<const FestivalTaskDeploy*>>> FestivalTaskDeploy::GetListGroup() {
  std::vector<std::pair<int, std::vector<const FestivalTaskDeploy*>>> groups;
  for (const FestivalTaskDeploy& row : GetTable()) {
    // Groups stay in order of first appearance: rows of groups 2, 1, 2 give group 2 with two rows,
    // then group 1 with one.
    auto group = std::ranges::find(groups, row.group, [](const auto& entry) { return entry.first; });
    // Inserting may move the vector's elements, so the iterator is replaced by the one that insert
    // returns.
    if (group == groups.end()) group = groups.insert(group, {row.group, {}});
    group->second.push_back(&row);
  }
  return groups;
}
