// Achievements: tasks that stay for good.
#pragma once

#include "game/meta/data/player_data.h"

struct AchievementSystem {
  static AchievementStruct& GetData();
  static Records<TaskItemStruct> GetAchievementList(); // one for each row, in the order of the table's "sort"
  static void OnTaskEvent(ETaskCondition condition, int sum, float param1, float param2);
  static bool RpcCheckAchievementFinished(int id); // its reward may be taken already
  static bool NeedRedTips();

  static RpcResult RpcGetAchievementRewardOne(int id); // -1: there is nothing to take
  static RpcResult RpcGetAchievementReward();          // all of them
};
