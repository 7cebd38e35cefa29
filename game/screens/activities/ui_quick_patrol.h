// Sells the rewards of six hours of patrol, for diamonds or for watching an ad.
#pragma once

#include "game/ui/model/list_fill.h"
#include "game/ui/model/popup_window.h"
#include "game/ui/model/refresh_trigger.h"

struct RpcResult;

struct UIQuickPatrol : PopupWindow {
  static void Show();

  void Bind() override;
  void OnAwake() { Refresh(); }
  void OnUpdate(float deltaTime) override;

private:
  void Refresh();
  void Buy();
  Task<> WatchAd();
  void ShowRewards(const RpcResult& result, std::string_view operation);

  bool m_busy = false;
  RefreshTrigger m_refreshTrigger;
  Ref<UIButton> m_btnAd, m_btnOk;
  ListFill m_list;
};
