// Tasks that are drawn anew every day, and the points of the week that they give.
#pragma once

#include "game/meta/data/player_data.h"

struct DailyTaskSystem {
  static Records<TaskItemStruct> GetTaskList(); // of today; empty as long as the module is closed
  static void OnTaskEvent(ETaskCondition condition, int sum, float param1, float param2);

private:
  static void TryRefreshDailyTask();
};
