// How deep is tonight's sleep? The choice between the three difficulties of the missions.
#pragma once

#include "game/ui/model/popup_window.h"

struct UIDifficultSelect : PopupWindow {
  static void Show();

  void OnAwake();
};
