// The battle pass: stamina spent in a season of thirty days climbs a ladder of rewards in three columns. The paid ones
// give rights besides.
#pragma once

#include "engine/async/task.h"
#include "game/meta/data/player_data.h"

struct PassportSystem {
  static constexpr int64_t CONT_TIME = 30 * 86400;

  static PassportStruct& GetData();
  static bool CheckOpen();
  static int64_t GetEndTime(); // of the season
  static int GetResetCount();
  static int TryRefreshPassport(); // begins a new season when the last one is over; 0: it can't be told, or is closed
  static void AddPassportExp(int add); // stamina
  static float GetCurrExpProgress();   // within the level

  static bool CheckPurchased(EPassportType column);
  static bool CheckHasGet(int level, EPassportType column);
  static bool CheckCanGet(int level, EPassportType column);
  static int GetNextCanRewardLevel(); // 0: none
  static bool NeedRedTips();
  static bool checkGetAll(); // nothing is left to take in any column

  static RpcResult RpcGetReward(EPassportType column, int level); // -1: not to be had
  static RpcResult RpcGetAllReward();                             // -1: there is nothing to take, -2: it is closed
  static int RpcResetAllReward(); // all over again, for more stamina; -1: not everything is taken
  // -1 it is closed, or his already; -2 not on offer; -3 too few diamonds.
  static engine::Task<int> RpcPurchaseColumn(EPassportType column);
  static void DoPurchaseHigh();

  static float GetPassportPermissionParam(EPassportPermission permission); // 0 when no column of his gives it
};
