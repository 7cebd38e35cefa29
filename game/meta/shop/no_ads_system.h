// Ad removal. Lite removes the ads between battles and some rewarded ads per day; Endless removes all ads.
#pragma once

#include "engine/async/task.h"
#include "game/meta/data/player_data.h"

struct NoAdsSystem {
  static NoAdsStruct& GetData();
  static bool IsNoAdsLite(); // false with Endless
  static bool IsNoAdsEndless();
  static int GetLiteNoAdsLeft();  // rewarded ads that can be skipped today
  static int RpcAddLiteAdCount(); // counts a skipped ad; -1: no Lite

  // Error: -1: already bought, or Endless is owned. The upgrade needs Lite.
  static engine::Task<int> RpcPurchaseLiteNoAds();
  static engine::Task<RpcResult> RpcPurchaseEndlessNoAds();
  static engine::Task<RpcResult> RpcPurchaseNoAdsUpgrade();

  static void DoNoAdsLiteReward();
  static std::vector<ItemStruct> DoNoAdsEndlessReward();
};
