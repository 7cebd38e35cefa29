// Achievements: tasks that stay for good.
#pragma once

#include "game/meta/data/player_data.h"

struct AchievementSystem {
  static Records<TaskItemStruct> GetAchievementList(); // in the order of the window
  static void OnTaskEvent(ETaskCondition condition, int sum, float param1, float param2);
  static bool RpcCheckAchievementFinished(int id);
};
