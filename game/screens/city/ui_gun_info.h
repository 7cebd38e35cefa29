// A gun's blueprint: all its figures, and what it adds to all that the player has.
#pragma once

#include "game/ui/model/list_fill.h"
#include "game/ui/model/popup_window.h"

struct UIGunInfo : PopupWindow {
  static void Show(int gunItemId);

  void OnAwake(int gunItemId);

private:
  ListFill m_own, m_global;
};
