// A gift for the player's first purchase in the store.
#pragma once

#include "game/meta/data/player_data.h"

struct FirstRechargePkgSystem {
  static inline bool ClickedFirstRecharge = false; // since the game was started; hides the red dot

  static FirstRechargeStruct& GetData();
  static bool CheckFirstRecharge(); // not claimed yet
  static bool CheckCanGetFirstRecharge();
  static bool NeedRedTips();
  static RpcResult RpcGetFirstRecharge(); // -1: nothing bought yet, -2: already claimed
};
