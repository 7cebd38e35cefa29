// Daily tasks, which are picked at random, and the weekly rewards for the points that these tasks give.
#pragma once

#include "game/meta/data/player_data.h"

struct DailyTaskSystem {
  static DailyTaskStruct& GetData();
  static Records<TaskItemStruct> GetTaskList(); // today's tasks; empty until the feature is unlocked
  static void TryRefreshDailyTask();            // picks new tasks each day, and resets the points each week
  // Adds an action of the player to the progress of today's tasks. For the parameters see TaskSystem::OnTaskEvent.
  static void OnTaskEvent(ETaskCondition condition, int count, float param1, float param2);
  // Returns whether a reward can be claimed. If so, the UI shows a red dot.
  static bool NeedRedTips();

  static RpcResult RpcGetDailyTaskReward(int id); // -1: no reward to claim

  // ---- weekly rewards; `id` is the id of a reward's table row
  static bool CheckCanGetWeeklyReward(); // whether any weekly reward can be claimed
  static bool CheckWeeklyRewardHasGet(int id);
  static int CheckWeelyCanGet(int id);   // -1: too few points, 1: can be claimed, 2: already claimed
  static RpcResult RpcGetWeeklyReward(); // claims all weekly rewards for which there are enough points; -1: none
};
