// The daily prize wheel: a few spins per day in return for ads, and a box after enough spins.
#pragma once

#include "game/meta/data/player_data.h"

struct DailyRouletteSystem {
  static RouletteStruct& GetData(); // resets spins and prizes on a new day
  // Returns how many spins are left today.
  static int GetToadyLeftCount();
  static int64_t GetAdCdTime();  // seconds until the player can spin again
  static bool CheckCanAdSpin();  // whether the player can spin the wheel now
  static bool CheckCanOpenBox(); // whether there are enough spins for today's box
  // Returns whether the player can spin the wheel or open the box. If so, the UI shows a red dot.
  static bool NeedRedTips();

  struct RpcSpinResult {
    int Ret = 0;
    std::shared_ptr<RouletteCache> Cache; // the winning segment, one of RouletteStruct::caches before the spin
    std::vector<ItemStruct> Rewards;
  };
  static RpcSpinResult RpcSpin(); // -1: no spins left today, -2: too early, -3: the wheel is empty
  static RpcResult RpcOpenBox();  // -1: no box today, -2: too few spins, -3: no such box, -5: already opened

private:
  static int RandomBoxId(); // picks the box of the day at random; 0: no box is unlocked
  // Fills the wheel with new segments.
  static void GeneCacheRewards(RouletteStruct& data);
};
