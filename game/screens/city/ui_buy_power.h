// Sells stamina, for diamonds or for watching an ad.
#pragma once

#include "game/ui/model/popup_window.h"
#include "game/ui/model/refresh_trigger.h"

struct RpcResult;

struct UIBuyPower : PopupWindow {
  static void Show();

  void Bind() override;
  void OnAwake();
  void OnUpdate(float deltaTime) override;

private:
  void Refresh();
  void Buy();
  // Suspends while the ad runs, so the window can be disposed before it ends.
  Task<> WatchAd();
  void ShowRewards(const RpcResult& result);

  Ref<UIText> m_usedUpText;
  Ref<UIButton> m_btnOk, m_btnAd;
  // Polled in OnUpdate; when it fires, the daily counts are renewed.
  RefreshTrigger m_refreshTrigger;
  // Held by WatchAd only.
  bool m_busy = false;
};
