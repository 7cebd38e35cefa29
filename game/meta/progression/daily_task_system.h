// Tasks that are drawn anew every day, and the points of the week that they give.
#pragma once

#include "game/meta/data/player_data.h"

struct DailyTaskSystem {
  static DailyTaskStruct& GetData();
  static Records<TaskItemStruct> GetTaskList(); // of today; empty as long as the module is closed
  static void TryRefreshDailyTask();            // when the day or the week is another one
  static void OnTaskEvent(ETaskCondition condition, int sum, float param1, float param2);
  static bool NeedRedTips();

  static RpcResult RpcGetDailyTaskReward(int id); // -1: there is nothing to take

  // ---- rewards of the week, by their rows
  static bool CheckCanGetWeeklyReward();
  static bool CheckWeeklyRewardHasGet(int id);
  static int CheckWeelyCanGet(int id);   // -1 not yet, 1 now, 2 it is taken
  static RpcResult RpcGetWeeklyReward(); // all that are reached; -1: none
};
