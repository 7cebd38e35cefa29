// Shows the attributes of a hero and the skill of each star.
#pragma once

#include "game/ui/model/list_fill.h"
#include "game/ui/model/popup_window.h"

struct UIHeroInfo : PopupWindow {
  static void Show(int heroItemId);

  void OnAwake(int heroItemId);

private:
  ListFill m_list;
};
