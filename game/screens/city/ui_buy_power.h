// More stamina, for diamonds or for an ad.
#pragma once

#include "game/ui/model/popup_window.h"

struct RpcResult;

struct UIBuyPower : PopupWindow {
  static void Show();

  void Bind() override;
  void OnAwake();

private:
  void Refresh();
  void Buy();
  Task<> WatchAd();
  void Take(const RpcResult& result);

  Ref<UIElement> m_over;
  Ref<UIButton> m_btnOk, m_btnAd;
  bool m_busy = false;
};
