// Achievements: permanent tasks, each with one reward.
#pragma once

#include "game/meta/data/player_data.h"

struct AchievementSystem {
  static AchievementStruct& GetData();
  // Returns one entry for each row of the Achievement table, in display order.
  static Records<TaskItemStruct> GetAchievementList();
  // Adds an action of the player to the progress of the achievements. For the parameters see TaskSystem::OnTaskEvent.
  static void OnTaskEvent(ETaskCondition condition, int count, float param1, float param2);
  static bool RpcCheckAchievementFinished(int id); // also true after its reward was claimed
  // Returns whether a reward can be claimed. If so, the UI shows a red dot.
  static bool NeedRedTips();

  static RpcResult RpcGetAchievementRewardOne(int id); // -1: no reward to claim
  static RpcResult RpcGetAchievementReward();          // claims all; -1: none to claim
};
