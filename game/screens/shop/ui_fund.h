// Fund: diamonds for each player level, in one free and two paid columns.
#pragma once

#include "game/screens/shop/ui_reward_track.h"

struct UIFund : UIRewardTrack {
  static void Show();

  void OnAwake();

private:
  Offer GetOffer(int column) const override;
  void OnClickOffer(int column) override { Buy(column); }
  RpcResult ClaimAll() override;
  bool NeedRedTips() const override;
  Task<> Buy(int column);
  void ShowTotals();
};

struct UIFundItem : UIRewardTrackItem {
private:
  Cell GetCell(int column) const override;
  float GetProgress() const override;
  RpcResult Claim(int column) override;
};
