// Gift for the player's first purchase in the shop.
#pragma once

#include "game/ui/model/popup_window.h"

struct UIPurchasePackage : PopupWindow {
  static void Show();

  void OnAwake();

private:
  void Claim();
};
