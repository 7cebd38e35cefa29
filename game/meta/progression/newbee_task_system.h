// The tasks of a new player's first days. Each day opens some; what they give adds up to a last reward.
#pragma once

#include "game/meta/data/player_data.h"

struct NewbeeTaskSystem {
  static NewbeeTaskStruct& GetData(); // with its end noticed
  static void Active();               // the first day begins
  static bool CheckValid();           // it has begun and is not over
  static int64_t GetEndTime();
  static void OnTaskEvent(ETaskCondition condition, int sum, float param1, float param2);

  static int GetCurrDayIndex();                        // from 1
  static Records<TaskItemStruct> GetTaskList(int day); // 0: of all days
  static std::vector<int> GetDayList();
  static bool CheckAllFin(int day); // and taken
  static bool NeedRedTips();
  static bool NeedRedTipsDay(int day);

  static RpcResult RpcGetTaskReward(int id); // -1 no such task, -2 nothing to take, -4 it is not the time
  static RpcResult RpcGetFinalReward();      // -1 too few points, -3 it is taken, -4 it is not the time
};
