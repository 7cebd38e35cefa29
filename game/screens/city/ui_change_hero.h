// The cloakroom: the player picks one of his heroes.
#pragma once

#include "game/ui/model/list_fill.h"
#include "game/ui/model/popup_window.h"

struct UIChangeHero : PopupWindow {
  // His item. A window that is closed without a choice ends whoever waits for it.
  static Task<int> Show(int defaultId, bool bSelect = false, bool fromExpedition = false, bool fromEndless = false);

  void Bind() override;
  void OnAwake(int defaultId, bool bSelect, int iconFlags, const CompletionSource<int>& answer);

private:
  void DoSelect(int heroItemId);

  int m_curSelectId = -1;
  CompletionSource<int> m_answer;
  ListFill m_list;
};
