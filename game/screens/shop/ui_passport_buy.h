// Sells a season pass: lists its benefits, duration and price.
#pragma once

#include "game/meta/data/enums.h"
#include "game/ui/model/list_fill.h"
#include "game/ui/model/popup_window.h"

struct UIPassportBuy : PopupWindow {
  static void Show(EPassportType column);

  void OnAwake(EPassportType column);

private:
  Task<> Buy();

  EPassportType Column{}; // the pass for sale
  ListFill m_list;
};

struct UIPassportNormal : UIPassportBuy {}; // sells the cheaper pass; only the template differs
