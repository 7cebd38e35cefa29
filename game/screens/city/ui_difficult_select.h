// The player chooses the difficulty of all missions.
#pragma once

#include "game/ui/model/popup_window.h"

struct UIDifficultSelect : PopupWindow {
  static void Show();

  void OnAwake();
};
