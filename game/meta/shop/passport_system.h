// The battle pass: stamina spent in a season of 30 days unlocks rewards in three columns. The paid columns also give
// permissions.
#pragma once

#include "engine/async/task.h"
#include "game/meta/data/player_data.h"

struct PassportSystem {
  static constexpr int64_t CONT_TIME = 30 * 86400;

  static PassportStruct& GetData();
  static bool CheckOpen();
  static int64_t GetEndTime(); // of the season
  static int GetResetCount();
  static int TryRefreshPassport(); // starts a new season after the last one; 0: the pass is locked or the time unknown
  static void AddPassportExp(int stamina); // add: stamina spent
  static float GetCurrExpProgress();       // 0 to 1, within the level

  static bool CheckPurchased(EPassportType column);
  static bool CheckHasGet(int level, EPassportType column);
  static bool CheckCanGet(int level, EPassportType column);
  static int GetNextCanRewardLevel(); // 0: none
  static bool NeedRedTips();
  static bool checkGetAll(); // whether all rewards of all columns are claimed

  static RpcResult RpcGetReward(EPassportType column, int level); // -1: can't be claimed
  static RpcResult RpcGetAllReward();                             // -1: none to claim, -2: the pass is locked
  static int RpcResetAllReward(); // restarts the rewards, which then need more stamina; -1: not all are claimed
  // Errors: -1: the pass is locked or the column already bought, -2: no row for it, -3: too few diamonds
  static engine::Task<int> RpcPurchaseColumn(EPassportType column);
  static void DoPurchaseHigh();

  static float GetPassportPermissionParam(EPassportPermission permission); // 0 if no bought column gives it
};
