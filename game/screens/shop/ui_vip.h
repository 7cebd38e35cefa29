// The door for regulars: a membership, its diamonds of the day, and all that it gives.
#pragma once

#include "game/ui/model/list_fill.h"
#include "game/ui/model/popup_window.h"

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

private:
  void Refresh();
  void Claim();
};

struct UIVipPreview : PopupWindow {
  static void Show();

  void OnAwake();
};
