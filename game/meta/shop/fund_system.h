// The growth fund: diamonds for reaching levels, in three columns.
#pragma once

#include "engine/async/task.h"
#include "game/meta/data/player_data.h"

struct FundSystem {
  static constexpr int PAGE = 1;

  static FundStruct& GetData();
  static bool CheckPurchased(int page, EFundColumn column); // the free one is everybody's
  static bool CheckHasGet(int page, int level, EFundColumn column);
  static bool CheckCanGet(int page, int level, EFundColumn column);
  static int GetNextCanRewardLevel(int page); // 0: none
  static bool NeedRedTips();

  // -1 not to be had, -3 no such level, -4 nothing is in it.
  static RpcResult RpcGetFundReward(int page, EFundColumn column, int level);
  static RpcResult RpcFundGetAllReward(int page);                           // -1: there is nothing to take
  static engine::Task<int> RpcPurchaseColumn(int page, EFundColumn column); // -1: it is open already
  static int DoPurchaseResult(int page, EFundColumn column);
};
