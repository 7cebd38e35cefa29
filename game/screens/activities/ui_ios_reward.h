// Tonight the ribbon is cut, and nobody goes home without a parcel. The gift is closed: no sign in the city leads here.
#pragma once

#include "game/ui/model/popup_window.h"

struct UIIosReward : PopupWindow {
  static void Show();

  void Bind() override;
  void OnAwake();

private:
  void Claim();
};
