// The festival: experience climbs a ladder of rewards in three columns, and fills a box at its top.
#pragma once

#include "engine/async/task.h"
#include "game/meta/data/player_data.h"

struct FestivalSystem {
  static FestivalStruct& GetData();
  static int64_t GetEndTime() { return GetData().endTime; }
  static bool CheckShow();        // begins it when its time has come
  static void TryRefresh();       // the same, and draws the tasks of a new day
  static bool IsFestivalActive(); // it has begun and is not over
  static bool IsOver() { return GetData().bOpen && !IsFestivalActive(); }
  static bool NeedRedTips();

  // ---- tasks, one of each group a day
  static Records<TaskItemStruct> GetTaskList() { return GetData().taskList; }
  static void TryRefreshTask();
  static void OnTaskEvent(ETaskCondition condition, int sum, float param1, float param2);
  static bool CheckTaskRedTips();
  static RpcResult RpcGetTaskReward(int id); // the experience is only there to be shown; -1: there is nothing to take

  // ---- the ladder
  static int GetCurrLevel(); // at least 1
  static bool IsMaxLevel();
  struct Progress {
    int toNextNeed = 0, curr = 0; // both 0 at the top
    float share() const { return toNextNeed > 0 ? static_cast<float>(curr) / static_cast<float>(toNextNeed) : 1; }
  };
  static Progress GetCurrExpProgress();

  static bool CheckPurchased(EFestivalType column);
  static bool CheckHasGet(int level, EFestivalType column);
  static bool CheckCanGet(int level, EFestivalType column);
  static int GetNextCanRewardLevel(); // 0: none
  static bool CheckRewardRedTips();

  static RpcResult RpcGetReward(EFestivalType column, int level); // -1: not to be had
  static RpcResult RpcGetAllReward();                             // -1: there is nothing to take, -2: it is over
  // 1, or why not: -1 no price, -2 at the top, -3 nothing is missing, -4 too few diamonds.
  static int RpcDiamondBuyLevel();
  static engine::Task<int> RpcPurchaseColumn(EFestivalType column); // -1: it is his already, or the festival is over
  static void DoPurchase(EFestivalType column);

  // ---- the box at its top
  static bool CheckCanOpenFinalBox();
  static RpcResult RpcOpenFinalBox(); // -1: there is none, -2: it is over, -3: not yet
};
