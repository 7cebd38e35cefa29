// Season pass: spending stamina gives experience, and each level has rewards in a free and two paid columns.
#pragma once

#include "game/screens/shop/ui_reward_track.h"

struct UIPassport : UIRewardTrack {
  static void Show();

  void OnAwake();
  void OnUpdate(float deltaTime) override;

private:
  Offer GetOffer(int column) const override;
  void OnClickOffer(int column) override;
  RpcResult ClaimAll() override;
  bool NeedRedTips() const override;
  void RefreshButtons() override;
  void RefreshIcons() { RefreshAll(); } // when a season begins or a column is unlocked
  void RefreshTimer();
  Task<> Reset();

  Ref<UIText> m_timer; // time left in the season
  Ref<UIElement> m_btnClaim, m_btnReset;
  float m_updateTimer = 0;
};

struct UIPassportItem : UIRewardTrackItem {
private:
  Cell GetCell(int column) const override;
  float GetProgress() const override;
  RpcResult Claim(int column) override;
};
