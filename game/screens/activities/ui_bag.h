// The bag: pieces, books and tools that are used elsewhere.
#pragma once

#include "game/ui/model/list_fill.h"
#include "game/ui/model/popup_window.h"

struct UIBag : PopupWindow {
  static void Show();
  void OnAwake();

private:
  ListFill m_list;
};
