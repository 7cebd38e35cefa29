// Lists the effects of all chips in a suit (a set of chips that are used together).
#pragma once

#include "game/ui/model/list_fill.h"
#include "game/ui/model/popup_window.h"

struct UIAttrPanelChip : PopupWindow {
  static void Show(int suitId);

  void OnAwake(int suitId);

private:
  ListFill m_list;
};
