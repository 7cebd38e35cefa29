// The shop: daily deals, gold, diamonds and boxes. Call functions that cost an ad only after the ad was rewarded.
#pragma once

#include "engine/async/task.h"
#include "game/meta/data/player_data.h"

struct ShopSystem {
  // ---- daily deals: first diamonds for ads, then books, hero pieces and gun pieces
  static ShopDailyStruct& RpcGetDailyShopItems(); // draws new deals first if they are due
  static Records<ShopDailyItemData> GetDailyList() { return RpcGetDailyShopItems().list; }
  static void TryRefreshDailyShop(bool force); // force: replaces the deals at any time, except the diamonds
  static int64_t GetDailyLeftTime();           // seconds until the end of the day
  static int RpcRefreshDailyShop();            // 1: done, -1: too few diamonds
  struct DealCheck {
    int ret = 0;       // 1: yes, -1: no deal, -2: sold out, -3: too early, -4: no row for it, -5: too expensive
    bool isAd = false; // the deal is paid with an ad
  };
  static DealCheck CheckCanBuyDaily(ShopDailyItemData* data);
  static RpcResult RpcBuyDaily(std::shared_ptr<ShopDailyItemData> data); // -6: the price could not be taken

  // ---- gold: free or for an ad a few times per day, and for diamonds at any time
  static ShopGoldStruct& GetShopFreeGoldData(); // today's claims of free gold
  static int64_t GetFreeGoldEndTime();          // when the next free gold is available; 0: not today
  static int CheckCanGetFreeGold();             // 1: for an ad, 2: free, -1: too early, -2: daily limit reached
  // Grants the next free gold. Call it after the ad, if CheckCanGetFreeGold requires one.
  static RpcResult RpcAdGold();
  static RpcResult RpcBuyShopGold(int tableId); // -1: no such row, -2: too expensive

  static engine::Task<RpcResult> RpcRechargeDiamond(int id); // buys diamonds in the store; -1: no such row

  // ---- boxes: random rewards. After a number of draws without a special one, a special reward is guaranteed.
  static std::shared_ptr<ShopBoxStruct> GetShopBoxData(int boxId); // null until the box is opened for the first time
  // Returns when the box can be opened for an ad again.
  static int64_t GetBoxAdEndTime(int boxId);
  static bool CheckBoxCanAd(int boxId); // whether the box can be opened for an ad now
  struct BoxCost {
    int itemId = 0, count = 0;
    int openCount = 0; // how many draws the price pays for
  };
  static BoxCost GetShopBoxCost(int boxId); // price of opening the box now
  static int GetBoxBaodi(int boxId);        // draws until the guaranteed reward; -1: there is none
  // The rewards are sorted by rarity, highest first. -1: too expensive, or without a price, -2: the box has no rewards.
  static RpcResult RpcOpenBox(int boxId, bool isAd, bool tenDraws);
};
