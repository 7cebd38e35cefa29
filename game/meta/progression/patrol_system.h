// The patrol earns while the player is away, by the highest mission that he has passed; a quick one pays at once.
#pragma once

#include "game/meta/data/player_data.h"

struct PatrolSystem {
  static PatrolStruct& GetData();
  static PatrolStruct& GetPatrolData(); // of today
  static void TryPatrolRefresh();

  static std::vector<ItemStruct> GetCurrStageDrops(); // of one full period
  static std::vector<ItemStruct> GetPatrolRewards(float periods);
  static int GetMaxTime();     // seconds that can gather
  static float GetCurFactor(); // periods that have gathered
  static bool CheckCanGetReward();
  static RpcResult RpcGetReward(); // -1: too early

  // ---- quick patrols: for videos, and for diamonds
  static bool CheckCanAd();
  static RpcResult RpcAdQuick(); // -1: not again today
  static int GetQuickMaxCount();
  static bool CheckCanBuyQuickCount();
  static int GetQuickCost();
  static RpcResult RpcBuyQuick(); // -1: not again today, -2: too few diamonds

  // ---- red points
  static bool CheckFullTimeRed(); // nothing more can gather
  static bool CheckQuickPatrolAdRed() { return CheckCanAd(); }
  static bool NeedRedTips() { return CheckQuickPatrolAdRed() || CheckFullTimeRed(); }
};
