// Bag window: lists items that are used elsewhere, such as pieces and books.
#pragma once

#include "game/ui/model/list_fill.h"
#include "game/ui/model/popup_window.h"

struct UIBag : PopupWindow {
  static void Show();
  void OnAwake();

private:
  ListFill m_list;
};
