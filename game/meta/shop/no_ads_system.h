// The end of all ads. Lite spares the player those between battles, and some a day of those that he asks for.
#pragma once

#include "engine/async/task.h"
#include "game/meta/data/player_data.h"

struct NoAdsSystem {
  static NoAdsStruct& GetData();
  static bool IsNoAdsLite(); // and not more than that
  static bool IsNoAdsEndless();
  static int GetLiteNoAdsLeft();  // ads that he can still skip today
  static int RpcAddLiteAdCount(); // he skips one; -1 without Lite

  // -1: he has it, or something better, already; the upgrade needs Lite.
  static engine::Task<int> RpcPurchaseLiteNoAds();
  static engine::Task<RpcResult> RpcPurchaseEndlessNoAds();
  static engine::Task<RpcResult> RpcPurchaseNoAdsUpgrade();

  static void DoNoAdsLiteReward();
  static std::vector<ItemStruct> DoNoAdsEndlessReward();
};
