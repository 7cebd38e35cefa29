// Patrols earn rewards while the player is away. The rewards depend on the highest mission that the player has passed.
// Quick patrols pay immediately.
#pragma once

#include "game/meta/data/player_data.h"

struct PatrolSystem {
  static PatrolStruct& GetData();
  static PatrolStruct& GetPatrolData(); // resets the counters on a new day
  static void TryPatrolRefresh();       // resets the counters, and starts the first patrol

  // Returns the rewards of one period. A period lasts PatrolDeploy::maxTime seconds.
  static std::vector<ItemStruct> GetCurrStageDrops();
  static std::vector<ItemStruct> GetPatrolRewards(float periods); // includes the player's bonus
  static int GetMaxTime();                                        // seconds that can accumulate
  static float GetCurFactor();                                    // accumulated periods, see GetCurrStageDrops
  static bool CheckCanGetReward();
  static RpcResult RpcGetReward(); // -1: too early

  // ---- quick patrols, which the player pays for with an ad or with diamonds
  static bool CheckCanAd();      // whether an ad can start a quick patrol today
  static RpcResult RpcAdQuick(); // runs a quick patrol after an ad; -1: daily limit reached
  // Returns how many quick patrols can be bought per day.
  static int GetQuickMaxCount();
  static bool CheckCanBuyQuickCount();
  static int GetQuickCost();      // diamonds for the next quick patrol
  static RpcResult RpcBuyQuick(); // -1: daily limit reached, -2: too few diamonds

  // ---- red dots
  static bool CheckFullTimeRed(); // whether the maximum time has accumulated
  static bool CheckQuickPatrolAdRed() { return CheckCanAd(); }
  static bool NeedRedTips() { return CheckQuickPatrolAdRed() || CheckFullTimeRed(); }
};
