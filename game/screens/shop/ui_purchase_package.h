// A red envelope for whoever has taken one of the shop's offers: a gun, and more.
#pragma once

#include "game/ui/model/popup_window.h"

struct UIPurchasePackage : PopupWindow {
  static void Show();

  void OnAwake();

private:
  void Claim();
};
