// Tasks for a new player's first days. Each day unlocks more tasks. Their points count towards a final reward.
#pragma once

#include "game/meta/data/player_data.h"

struct NewbeeTaskSystem {
  static NewbeeTaskStruct& GetData(); // also ends the event when its time is over
  static void Active();               // starts the event
  static bool CheckValid();           // whether the event is running
  static int64_t GetEndTime();        // when the event ends, in seconds since 1970
  // Adds an action of the player to the progress of these tasks. For the parameters see TaskSystem::OnTaskEvent.
  static void OnTaskEvent(ETaskCondition condition, int count, float param1, float param2);

  static int GetCurrDayIndex();                        // day of the event, from 1
  static Records<TaskItemStruct> GetTaskList(int day); // 0: of all days
  static std::vector<int> GetDayList();                // days that have tasks
  static bool CheckAllFin(int day);                    // whether all rewards of the day are claimed
  // Return whether a reward can be claimed, which shows a red dot.
  static bool NeedRedTips();
  static bool NeedRedTipsDay(int day);

  static RpcResult RpcGetTaskReward(int id); // -1: no such task, -2: no reward to claim, -4: the event is not running
  static RpcResult RpcGetFinalReward();      // -1: too few points, -3: already claimed, -4: the event is not running
};
