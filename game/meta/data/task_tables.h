// Tables of new-player tasks, daily tasks and achievements.
#pragma once

#include "game/meta/data/meta_table.h"

// Settings of the new-player tasks. Only row 1 is used.
struct NewbeeTaskDeploy : SingleRowDeploy<NewbeeTaskDeploy> {
  static constexpr std::string_view TableName = "Task/NewbeeTask";
  // needProgress: points for the final reward; timeLimit: length of the event in seconds
  int id = 0, needProgress = 0, rewardId = 0, rewardCount = 0, timeLimit = 0;
  FIELDS(NewbeeTaskDeploy, id, needProgress, rewardId, rewardCount, timeLimit)
};

// A task for new players.
struct NewbeeTaskListDeploy : BaseDeploy<NewbeeTaskListDeploy>, BaseTaskDeploy {
  static constexpr std::string_view TableName = "Task/NewbeeTaskList";
  // progress: points that the task gives; day: the day that unlocks it
  int id = 0, progress = 0, reward1 = 0, count1 = 0, day = 0;
  FIELDS_AFTER(BaseTaskDeploy, NewbeeTaskListDeploy, id, progress, reward1, count1, day)

  std::vector<ItemStruct> GetDrops() const;
};

// A group of daily tasks, from which some are picked at random each day.
struct DailyTaskGroupDeploy : BaseDeploy<DailyTaskGroupDeploy>, BaseTaskDeploy {
  static constexpr std::string_view TableName = "Task/DailyTaskGroup";
  int id = 0, count = 0, sort = 0; // count: tasks picked per day
  FIELDS_AFTER(BaseTaskDeploy, DailyTaskGroupDeploy, id, count, sort)
};

struct DailyTaskDeploy : BaseDeploy<DailyTaskDeploy>, BaseTaskDeploy {
  static constexpr std::string_view TableName = "Task/DailyTask";
  // group: the DailyTaskGroupDeploy that contains the task; needItemId: item that the player must own to get the task
  int id = 0, group = 0, needItemId = 0;
  int reward1 = 0, count1 = 0, reward2 = 0, count2 = 0, reward3 = 0, count3 = 0;
  FIELDS_AFTER(BaseTaskDeploy, DailyTaskDeploy, id, group, needItemId, reward1, count1, reward2, count2, reward3,
               count3)

  static std::vector<const DailyTaskDeploy*> GetListByGroup(int group);
  std::vector<ItemStruct> GetDrops() const;
};

// A reward for the points that daily tasks give within a week.
struct WeeklyRewardDeploy : BaseDeploy<WeeklyRewardDeploy> {
  static constexpr std::string_view TableName = "Task/WeeklyReward";
  // needCount: points that the player needs within a week
  int id = 0, needCount = 0, reward1 = 0, count1 = 0;
  FIELDS(WeeklyRewardDeploy, id, needCount, reward1, count1)

  static int GetMaxNeed(); // points that the last reward needs
  std::vector<ItemStruct> GetDrops() const;
};

struct AchievementDeploy : BaseDeploy<AchievementDeploy>, BaseTaskDeploy {
  static constexpr std::string_view TableName = "Task/Achievement";
  int id = 0, reward1 = 0, count1 = 0;
  std::string google, ios_steam; // ids at the platforms' games services
  int sort = 0;
  FIELDS_AFTER(BaseTaskDeploy, AchievementDeploy, id, reward1, count1, google, ios_steam, sort)

  static std::vector<const AchievementDeploy*> GetDeployList(); // in display order
  static const AchievementDeploy* GetDeployByGoogleId(std::string_view googleId);
  std::vector<ItemStruct> GetDrops() const;
};
