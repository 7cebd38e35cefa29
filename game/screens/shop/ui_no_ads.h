// The big screen over the roofs: it sleeps a little, or for good.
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

// The same offers on the shop's page.
struct UIShopNoAds : UIObject {
  void Refresh(); // nothing of it is there once all ads are gone

  void Bind() override;
};
