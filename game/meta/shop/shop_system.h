// The shop's goods: deals of the day, gold, diamonds, and boxes. Whoever shows an ad first calls only after its reward.
#pragma once

#include "engine/async/task.h"
#include "game/meta/data/player_data.h"

struct ShopSystem {
  // ---- deals of the day: diamonds for ads in the first place, then books, pieces of heroes and pieces of guns
  static ShopDailyStruct& RpcGetDailyShopItems();
  static Records<ShopDailyItemData> GetDailyList() { return RpcGetDailyShopItems().list; }
  static void TryRefreshDailyShop(bool force); // forced: the diamonds stay as they are
  static int64_t GetDailyLeftTime();           // to the end of the day
  static int RpcRefreshDailyShop();            // 1, or -1: too few diamonds
  struct DailyCheck {
    int ret = 0;       // 1, or why not: -1 none, -2 sold out, -3 not yet, -4 no longer known, -5 too dear
    bool isAd = false; // it is paid with an ad
  };
  static DailyCheck CheckCanBuyDaily(ShopDailyItemData* data);
  static RpcResult RpcBuyDaily(std::shared_ptr<ShopDailyItemData> data); // -6: the price could not be taken

  // ---- gold, a few times a day for nothing or an ad, and for diamonds at any time
  static ShopGoldStruct& GetShopFreeGoldData();
  static int64_t GetFreeGoldEndTime(); // when there is more; 0: not today
  static int CheckCanGetFreeGold();    // 1 for an ad, 2 for nothing, -1 not yet, -2 no more today
  static RpcResult RpcAdGold();
  static RpcResult RpcBuyShopGold(int tableId); // -1 no such row, -2 too dear

  static engine::Task<RpcResult> RpcRechargeDiamond(int id); // -1: no such row

  // ---- boxes. After so many draws without a sure reward the next draw is one.
  static std::shared_ptr<ShopBoxStruct> GetShopBoxData(int boxId); // null until it is opened for the first time
  static int64_t GetBoxAdEndTime(int boxId);
  static bool CheckBoxCanAd(int boxId);
  struct BoxCost {
    int itemId = 0, count = 0;
    int openCount = 0; // all keys at once
  };
  static BoxCost GetShopBoxCost(int boxId);
  static int GetBoxBaodi(int boxId); // draws up to the sure reward; -1: it has none
  // Highest rarity first. -1 too dear, -2 it can't be opened so, or at all.
  static RpcResult RpcOpenBox(int boxId, bool isAd, bool isTen);
};
