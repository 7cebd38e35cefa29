// The battle pass: stamina spent in a season of 30 days unlocks rewards in three columns. The paid columns also give
// benefits, such as more sweeps.
#pragma once

#include "engine/async/task.h"
#include "game/meta/data/player_data.h"

struct PassportSystem {
  // Length of a season in seconds.
  static constexpr int64_t CONT_TIME = 30 * 86400;

  static PassportStruct& GetData();
  static bool CheckOpen();     // whether the player has unlocked the battle pass
  static int64_t GetEndTime(); // end of the season
  // Returns how often the player has restarted the rewards.
  static int GetResetCount();
  // Starts a new season if the last one is over. Returns 0 if the pass is locked or the time is unknown, else 1.
  static int TryRefreshPassport();
  static void AddPassportExp(int stamina); // converts spent stamina to experience
  static float GetCurrExpProgress();       // 0 to 1, within the level

  static bool CheckPurchased(EPassportType column); // always true for the free column
  // Return whether the reward was claimed, and whether it can be claimed.
  static bool CheckHasGet(int level, EPassportType column);
  static bool CheckCanGet(int level, EPassportType column);
  static int GetNextCanRewardLevel(); // lowest level with a reward to claim; 0: none
  // Whether a reward can be claimed, which shows a red dot.
  static bool NeedRedTips();
  static bool checkGetAll(); // whether all rewards of all columns are claimed

  static RpcResult RpcGetReward(EPassportType column, int level); // -1: can't be claimed
  static RpcResult RpcGetAllReward();                             // -1: none to claim, -2: the pass is locked
  static int RpcResetAllReward(); // restarts the rewards, which then need more stamina; -1: not all are claimed
  // Errors: -1: the pass is locked or the column already bought, -2: no row for it, -3: too few diamonds
  static engine::Task<int> RpcPurchaseColumn(EPassportType column);
  // Unlocks the column High after its purchase, and starts a new season.
  static void DoPurchaseHigh();

  // Returns the size of a benefit; 0 if no bought column gives it.
  static float GetPassportPermissionParam(EPassportPermission permission);
};
