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

// The section of the shop page with the same offers.
struct UIShopNoAds : UIObject {
  void Refresh(); // hidden if the player has removed all ads

  void Bind() override;
};
