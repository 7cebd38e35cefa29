// The VIP membership: diamonds every day, and small rights in all corners of the game.
#pragma once

#include "engine/async/task.h"
#include "game/meta/data/player_data.h"

struct VipPermissionDeploy;

struct VipSystem {
  static VipStruct& GetData();
  static bool InVip(); // now
  static int64_t GetLeftTime();

  static bool CheckHasPermission(EVipPermission permission);
  static float GetPermissionParam(EVipPermission permission); // whether he has it or not
  static std::string GetPermissionDesc(const VipPermissionDeploy& row);

  static bool CheckCanGetDailyReward();
  static bool NeedRedTips() { return CheckCanGetDailyReward(); }
  static std::vector<ItemStruct> GetVipDailyRewards();
  static RpcResult RpcGetDailyReward(); // -1: not now

  static engine::Task<int> RpcPurchaseVip(); // -2: it is not on offer
  static void DoVipReward();                 // he is a member from now on, or for longer
};
