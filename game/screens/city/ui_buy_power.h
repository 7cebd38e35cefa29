// More stamina, for diamonds or for an ad.
#pragma once

#include "game/ui/model/popup_window.h"

struct UIBuyPower : PopupWindow {
  static void Show();

  void Bind() override;
  void OnAwake();
};
