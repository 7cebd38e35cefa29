// Daily tasks, which are drawn at random, and the weekly points that they earn.
#pragma once

#include "game/meta/data/player_data.h"

struct DailyTaskSystem {
  static DailyTaskStruct& GetData();
  static Records<TaskItemStruct> GetTaskList(); // today's tasks; empty until the feature is unlocked
  static void TryRefreshDailyTask();            // draws new tasks each day, clears the points each week
  // Counts an action of the player. See TaskSystem::OnTaskEvent for the parameters.
  static void OnTaskEvent(ETaskCondition condition, int count, float param1, float param2);
  // Whether a reward can be claimed, which shows a red dot.
  static bool NeedRedTips();

  static RpcResult RpcGetDailyTaskReward(int id); // -1: no reward to claim

  // ---- weekly rewards, by the ids of their rows
  static bool CheckCanGetWeeklyReward();
  static bool CheckWeeklyRewardHasGet(int id);
  static int CheckWeelyCanGet(int id);   // -1: not yet, 1: yes, 2: already claimed
  static RpcResult RpcGetWeeklyReward(); // claims all that are reached; -1: none
};
