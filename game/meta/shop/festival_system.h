// The festival: a one-time event. Experience unlocks levels with rewards in three columns. After the last level, it
// fills a bonus box instead.
#pragma once

#include "engine/async/task.h"
#include "game/meta/data/player_data.h"

struct FestivalSystem {
  static FestivalStruct& GetData();
  static int64_t GetEndTime() { return GetData().endTime; }
  static bool CheckShow();        // starts the festival when it is due, and returns whether it is running
  static void TryRefresh();       // starts the festival when it is due, and draws the tasks of a new day
  static bool IsFestivalActive(); // whether it is running
  static bool IsOver() { return GetData().bOpen && !IsFestivalActive(); }
  // Whether a reward can be claimed, which shows a red dot.
  static bool NeedRedTips();

  // ---- tasks: one of each group per day
  static Records<TaskItemStruct> GetTaskList() { return GetData().taskList; }
  static void TryRefreshTask(); // draws the tasks of a new day
  // Adds to the progress of the tasks with this condition.
  static void OnTaskEvent(ETaskCondition condition, int count, float param1, float param2);
  static bool CheckTaskRedTips();            // whether a task's reward can be claimed
  static RpcResult RpcGetTaskReward(int id); // the returned experience is only for display; -1: none to claim

  // ---- rewards of the levels
  static int GetCurrLevel(); // at least 1
  static bool IsMaxLevel();
  struct Progress {
    int toNextNeed = 0, curr = 0; // experience needed and collected for the next level; both 0 at the highest level
    float fraction() const { return toNextNeed > 0 ? static_cast<float>(curr) / static_cast<float>(toNextNeed) : 1; }
  };
  static Progress GetCurrExpProgress();

  static bool CheckPurchased(EFestivalType column); // always true for the free column
  // Return whether the reward was claimed, and whether it can be claimed.
  static bool CheckHasGet(int level, EFestivalType column);
  static bool CheckCanGet(int level, EFestivalType column);
  static int GetNextCanRewardLevel(); // lowest level with a reward to claim; 0: none
  static bool CheckRewardRedTips();   // whether the reward of a level or the final box can be claimed

  static RpcResult RpcGetReward(EFestivalType column, int level); // -1: can't be claimed
  static RpcResult RpcGetAllReward();                             // -1: none to claim, -2: the festival is over
  // Buys the experience that is missing for the next level. 1: done, -1: it has no price, -2: at the highest level, -3:
  // none is missing, -4: too few diamonds.
  static int RpcDiamondBuyLevel();
  static engine::Task<int> RpcPurchaseColumn(EFestivalType column); // -1: already bought, or the festival is over
  // Unlocks the column after its purchase.
  static void DoPurchase(EFestivalType column);

  // ---- the box after the last level
  static bool CheckCanOpenFinalBox();
  static RpcResult RpcOpenFinalBox(); // -1: no box, -2: the festival is over, -3: too little experience
};
