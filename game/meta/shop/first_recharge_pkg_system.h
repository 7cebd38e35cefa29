// A gift for whoever has taken one of the store's offers.
#pragma once

#include "game/meta/data/player_data.h"

struct FirstRechargePkgSystem {
  static inline bool ClickedFirstRecharge = false; // in this run: it needs no red point any more

  static FirstRechargeStruct& GetData();
  static bool CheckFirstRecharge(); // it is not taken yet
  static bool CheckCanGetFirstRecharge();
  static bool NeedRedTips();
  static RpcResult RpcGetFirstRecharge(); // -1 he has taken no offer, -2 it is taken
};
