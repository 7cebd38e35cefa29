// Sells the removal of ads.
#pragma once

#include "game/ui/model/popup_window.h"

struct UINoAds : PopupWindow {
  static void Show();

  void OnAwake();

private:
  void Refresh();
  Task<> BuyLite();
  Task<> BuyEndless();
};

// The same offers on the shop page.
struct UIShopNoAds : UIObject {
  void Refresh(); // hidden if the player has removed all ads

  void Bind() override;
};
