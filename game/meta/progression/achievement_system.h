// Achievements: permanent tasks, each with one reward.
#pragma once

#include "game/meta/data/player_data.h"

struct AchievementSystem {
  static AchievementStruct& GetData();
  static Records<TaskItemStruct> GetAchievementList(); // one for each row of the table, in display order
  // Counts an action of the player. See TaskSystem::OnTaskEvent for the parameters.
  static void OnTaskEvent(ETaskCondition condition, int count, float param1, float param2);
  static bool RpcCheckAchievementFinished(int id); // also true after its reward was claimed
  // Whether a reward can be claimed, which shows a red dot.
  static bool NeedRedTips();

  static RpcResult RpcGetAchievementRewardOne(int id); // -1: no reward to claim
  static RpcResult RpcGetAchievementReward();          // claims all; -1: none to claim
};
