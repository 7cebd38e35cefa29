// A gift for the player's first purchase in the store.
#pragma once

#include "game/meta/data/player_data.h"

struct FirstRechargePkgSystem {
  static inline bool ClickedFirstRecharge = false; // the player has tapped the offer in this run of the game

  static FirstRechargeStruct& GetData();
  static bool CheckFirstRecharge(); // whether the gift is not claimed yet
  // Whether the player has bought anything in the store.
  static bool CheckCanGetFirstRecharge();
  // Whether the offer shows a red dot: until the player taps it.
  static bool NeedRedTips();
  static RpcResult RpcGetFirstRecharge(); // -1: nothing bought yet, -2: already claimed
};
