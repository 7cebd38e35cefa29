// VIP membership: the offer, the daily diamonds, and a list of all benefits.
#pragma once

#include "game/ui/model/list_fill.h"
#include "game/ui/model/popup_window.h"
#include "game/ui/model/refresh_trigger.h"

#include <memory>
#include <vector>

struct UIRewardIcon;

struct UIVip : PopupWindow {
  static void Show();

  void OnAwake();

private:
  Task<> Buy();
  ListFill m_list;
};

struct UIVipReward : PopupWindow {
  static void Show();

  void OnAwake();
  void OnUpdate(float deltaTime) override;

private:
  void Refresh();
  void Claim();

  std::vector<std::shared_ptr<UIRewardIcon>> m_icons;
  RefreshTrigger m_refreshTrigger;
};

struct UIVipPreview : PopupWindow {
  static void Show();

  void OnAwake();
};
