// The player's stamina ("power"). It regenerates over time, and more can be bought a few times per day.
#pragma once

#include "game/meta/data/player_data.h"

struct PowerSystem {
  static PowerStruct& GetData();
  static int GetCurrPower();
  static int GetMaxPower();
  static int64_t GetNextTime(); // when the next point regenerates; -1: the time is unknown

  static void OnUpdate(float dt);
  static void RefreshPower();      // adds the points that have regenerated since the last call
  static bool CostPower(int cost); // pays stamina; returns false if there is too little

  // ---- buying
  static void TryRefreshDailyBuy();  // resets the counters on a new day
  static int GetMaxBuyCount();       // purchases per day
  static int GetBuyPowerLeftCount(); // purchases left today
  static int GetBuyCost();           // price in diamonds
  static int CheckCanBuyPower();     // 1: yes, -2: daily limit reached, -3: too few diamonds
  static RpcResult RpcBuyPower();    // 1: done, else an error of CheckCanBuyPower

  // ---- stamina for an ad that was watched to its end
  static int GetAdLeftCount(); // ads left today
  static bool CheckCanAdPower();
  static RpcResult RpcAdGetPower(); // -1: daily limit reached

private:
  static inline float _deltaTime = 0; // seconds since the last call of RefreshPower
};
