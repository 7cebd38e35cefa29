// The festival: experience climbs a ladder of rewards in three columns, and fills a box at its top.
#pragma once

#include "game/meta/data/player_data.h"

struct FestivalSystem {
  static FestivalStruct& GetData();
  static bool IsFestivalActive(); // it has begun and is not over

  static int GetCurrLevel(); // at least 1
  static bool IsMaxLevel();
  struct Progress {
    int toNextNeed = 0, curr = 0; // both 0 at the top
  };
  static Progress GetCurrExpProgress();

  static bool CheckPurchased(EFestivalType column);
  static bool CheckHasGet(int level, EFestivalType column);
  static bool CheckCanGet(int level, EFestivalType column);
  static bool CheckCanOpenFinalBox();

  static RpcResult RpcGetReward(EFestivalType column, int level); // -1: not to be had
  static RpcResult RpcOpenFinalBox();                             // -1: there is none, -2: it is over, -3: not yet
  // 1, or why not: -1 no price, -2 at the top, -3 nothing is missing, -4 too few diamonds.
  static int RpcDiamondBuyLevel();
};
