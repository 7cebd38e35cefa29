// A package of certain dates, which gives something every day once it is taken.
#pragma once

#include "engine/async/task.h"
#include "game/meta/data/player_data.h"

struct ThreeDayPkgSystem {
  static ThreeDayPackageStruct& GetData();
  static int GetCurOpenId(); // the package of today's date; 0: none
  static bool CheckOpen();
  static void TryRefresh();
  static bool CheckAllRewardGet();
  static bool CheckHasGet(int id);
  static int64_t GetLeftTime();

  static RpcResult RpcGetReward();        // -1 it is not his, -2 he had today's, -3 there is no more
  static engine::Task<int> RpcPurchase(); // -1: it is not on offer, or his already
  static void OnPurchaseSuccess();
};
