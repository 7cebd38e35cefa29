// The wheel of the day: a few spins for videos, and a box for those who have made enough of them.
#pragma once

#include "game/meta/data/player_data.h"

struct DailyRouletteSystem {
  static RouletteStruct& GetData(); // of today
  static int GetToadyLeftCount();
  static int64_t GetAdCdTime(); // seconds until the next spin
  static bool CheckCanAdSpin();
  static bool CheckCanOpenBox();
  static bool NeedRedTips();

  struct RpcSpinResult {
    int Ret = 0;
    std::shared_ptr<RouletteCache> Cache; // the pocket: one of those that the wheel has shown
    std::vector<ItemStruct> Rewards;
  };
  static RpcSpinResult RpcSpin(); // -1: not again today, -2: not yet
  static RpcResult RpcOpenBox();  // -1: no box today, -2: too few spins, -3: no such box, -5: it is open

private:
  static int RandomBoxId(); // 0: none is open to him
  static void GeneCacheRewards(RouletteStruct& data);
};
