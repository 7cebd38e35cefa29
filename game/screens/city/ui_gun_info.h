// Shows all attributes of a gun, and the global bonuses that it gives the player.
#pragma once

#include "game/ui/model/list_fill.h"
#include "game/ui/model/popup_window.h"

struct UIGunInfo : PopupWindow {
  static void Show(int gunItemId);

  void OnAwake(int gunItemId);

private:
  ListFill m_gunStats, m_globalBonuses;
};
