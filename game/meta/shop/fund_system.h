// The growth fund: diamonds for reaching levels, in one free and two paid columns.
#pragma once

#include "engine/async/task.h"
#include "game/meta/data/player_data.h"

struct FundSystem {
  // Rewards are grouped in pages; there is only page 1.
  static constexpr int PAGE = 1;

  static FundStruct& GetData();
  static bool CheckPurchased(int page, EFundColumn column); // always true for the free column
  // Return whether the reward was claimed, and whether it can be claimed.
  static bool CheckHasGet(int page, int level, EFundColumn column);
  static bool CheckCanGet(int page, int level, EFundColumn column);
  static int GetNextCanRewardLevel(int page); // lowest level with a reward to claim; 0: none
  // Whether a reward can be claimed, which shows a red dot.
  static bool NeedRedTips();

  // Errors: -1: can't be claimed, -3: no such level, -4: no diamonds at this level
  static RpcResult RpcGetFundReward(int page, EFundColumn column, int level);
  static RpcResult RpcFundGetAllReward(int page);                           // -1: none to claim
  static engine::Task<int> RpcPurchaseColumn(int page, EFundColumn column); // -1: already bought
  // Unlocks the column after its purchase. -1: already bought.
  static int DoPurchaseResult(int page, EFundColumn column);
};
