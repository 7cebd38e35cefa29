// A hero's staff card: his values, and what each of his stars brings.
#pragma once

#include "game/ui/model/list_fill.h"
#include "game/ui/model/popup_window.h"

struct UIHeroInfo : PopupWindow {
  static void Show(int heroItemId);

  void OnAwake(int heroItemId);

private:
  ListFill m_list;
};
