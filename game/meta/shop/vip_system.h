// The VIP membership: diamonds every day, and small benefits in many parts of the game.
#pragma once

#include "engine/async/task.h"
#include "game/meta/data/player_data.h"

struct VipPermissionDeploy;

struct VipSystem {
  static VipStruct& GetData();
  static bool InVip();          // whether the player is a member now
  static int64_t GetLeftTime(); // seconds until the membership ends; 0: not a member

  static bool CheckHasPermission(EVipPermission permission); // whether the player has the benefit now
  // Returns the size of a benefit, also for players without a membership.
  static float GetPermissionParam(EVipPermission permission);
  static std::string GetPermissionDesc(const VipPermissionDeploy& row);

  static bool CheckCanGetDailyReward();
  // The red dot means that today's diamonds can be claimed.
  static bool NeedRedTips() { return CheckCanGetDailyReward(); }
  static std::vector<ItemStruct> GetVipDailyRewards();
  static RpcResult RpcGetDailyReward(); // -1: not a member, or already claimed today

  static engine::Task<int> RpcPurchaseVip(); // 1: bought, else PurchaseSystem::kRefused
  static void DoVipReward();                 // starts or extends the membership
};
