// Ad removal. Lite removes the ads between battles and some rewarded ads per day; Endless removes all ads.
#pragma once

#include "engine/async/task.h"
#include "game/meta/data/player_data.h"

struct NoAdsSystem {
  static NoAdsStruct& GetData();
  static bool IsNoAdsLite(); // false if the player also owns Endless
  static bool IsNoAdsEndless();
  static int GetLiteNoAdsLeft();  // rewarded ads that can be skipped today
  static int RpcAddLiteAdCount(); // counts a skipped ad; -1: no Lite

  // Buy Lite, Endless, or the upgrade from Lite to Endless. -1: already bought, or an upgrade without Lite.
  static engine::Task<int> RpcPurchaseLiteNoAds();
  static engine::Task<RpcResult> RpcPurchaseEndlessNoAds();
  static engine::Task<RpcResult> RpcPurchaseNoAdsUpgrade();

  // Activate Lite or Endless after its purchase.
  static void DoNoAdsLiteReward();
  static std::vector<ItemStruct> DoNoAdsEndlessReward();
};
