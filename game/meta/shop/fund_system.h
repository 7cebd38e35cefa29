// The growth fund: diamonds for reaching levels, in one free and two paid columns.
#pragma once

#include "engine/async/task.h"
#include "game/meta/data/player_data.h"

struct FundSystem {
  static constexpr int PAGE = 1;

  static FundStruct& GetData();
  static bool CheckPurchased(int page, EFundColumn column); // always true for the free column
  static bool CheckHasGet(int page, int level, EFundColumn column);
  static bool CheckCanGet(int page, int level, EFundColumn column);
  static int GetNextCanRewardLevel(int page); // 0: none
  static bool NeedRedTips();

  // Errors: -1: can't be claimed, -3: no such level, -4: no diamonds at this level
  static RpcResult RpcGetFundReward(int page, EFundColumn column, int level);
  static RpcResult RpcFundGetAllReward(int page);                           // -1: none to claim
  static engine::Task<int> RpcPurchaseColumn(int page, EFundColumn column); // -1: already bought
  static int DoPurchaseResult(int page, EFundColumn column);
};
