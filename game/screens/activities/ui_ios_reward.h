// Launch gift for iOS players. The gift is switched off: no button of the city opens this window.
#pragma once

#include "game/ui/model/popup_window.h"

struct UIIosReward : PopupWindow {
  static void Show();

  void Bind() override;
  void OnAwake();

private:
  void Claim();
};
