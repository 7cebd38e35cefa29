/*
 * Builds reward lists from the columns of task, weekly reward and achievement rows, and selects
 * rows by group, display order or platform id. Daily tasks and weekly rewards use makeScaledItems;
 * new-player tasks and achievements use makeItems.
 */
#include "game/meta/data/task_tables.h"

std::vector<ItemStruct> NewbeeTaskListDeploy::GetDrops() const { return makeItems({{reward1, count1}}); }

std::vector<const DailyTaskDeploy*> DailyTaskDeploy::GetListByGroup(int group) {
  return Where([&](const DailyTaskDeploy& row) { return row.group == group; });
}

std::vector<ItemStruct> DailyTaskDeploy::GetDrops() const {
  return makeScaledItems({{reward1, count1}, {reward2, count2}, {reward3, count3}});
}

int WeeklyRewardDeploy::GetMaxNeed() { return Highest(&WeeklyRewardDeploy::needCount, 0); }
std::vector<ItemStruct> WeeklyRewardDeploy::GetDrops() const { return makeScaledItems({{reward1, count1}}); }

// ---- achievements

std::vector<const AchievementDeploy*> AchievementDeploy::GetDeployList() { return SortedBy(&AchievementDeploy::sort); }

// Returns null for an unknown id. If rows share an id, the first in display order wins.
const AchievementDeploy* AchievementDeploy::GetDeployByGoogleId(std::string_view googleId) {
  for (const AchievementDeploy* row : GetDeployList())
    if (row->google == googleId) return row;
  return nullptr;
}

std::vector<ItemStruct> AchievementDeploy::GetDrops() const { return makeItems({{reward1, count1}}); }
