// Window that sells the removal of ads, and the section of the shop page with these offers.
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

// The section of the shop page that sells the removal of ads.
struct UIShopNoAds : UIObject {
  void Refresh(); // hides the section if the player has removed all ads

  void Bind() override;
};
