// A ticket of the night tram: what it gives, for how long, and what it costs.
#pragma once

#include "game/meta/data/enums.h"
#include "game/ui/model/list_fill.h"
#include "game/ui/model/popup_window.h"

struct UIPassportBuy : PopupWindow {
  static void Show(EPassportType column);

  void OnAwake(EPassportType column);

private:
  Task<> Buy();

  EPassportType Column{};
  ListFill m_list;
};

struct UIPassportNormal : UIPassportBuy {};
