// The player's stamina, which comes back with time, and can be bought a few times a day.
#pragma once

#include "game/meta/data/player_data.h"

struct PowerSystem {
  static PowerStruct& GetData();
  static int GetCurrPower();
  static int GetMaxPower();
  static int64_t GetNextTime(); // when the next point comes; -1 while nobody knows the time

  static void OnUpdate(float dt);
  static void RefreshPower(); // gives what has come back since the last time
  static bool CostPower(int cost);

  // ---- buying
  static void TryRefreshDailyBuy(); // a new day begins to count
  static int GetMaxBuyCount();
  static int GetBuyPowerLeftCount(); // today
  static int GetBuyCost();           // diamonds
  static int CheckCanBuyPower();     // 1; -2: not again today, -3: too few diamonds
  static RpcResult RpcBuyPower();

  // ---- for an ad that was seen to its end
  static int GetAdLeftCount(); // today
  static bool CheckCanAdPower();
  static RpcResult RpcAdGetPower(); // -1: not again today

private:
  static inline float _deltaTime = 0;
};
