// A package that is sold on certain dates and pays one reward per day after the purchase.
#pragma once

#include "engine/async/task.h"
#include "game/meta/data/player_data.h"

struct ThreeDayPkgSystem {
  static ThreeDayPackageStruct& GetData();
  static int GetCurOpenId(); // the package on sale today; 0: none
  // Whether a package is on sale, or was bought and has rewards left.
  static bool CheckOpen();
  // Replaces the package with the one on sale today.
  static void TryRefresh();
  static bool CheckAllRewardGet(); // whether all rewards of the bought package are claimed
  static bool CheckHasGet(int id); // whether the reward with this id is claimed
  // Returns the seconds until the sale ends.
  static int64_t GetLeftTime();

  static RpcResult RpcGetReward();        // -1: not bought, -2: already claimed today, -3: none left
  static engine::Task<int> RpcPurchase(); // -1: not on sale, or already bought
  static void OnPurchaseSuccess();        // makes the rewards claimable
};
