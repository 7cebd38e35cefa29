// The wall with the tools: the player picks one of his guns.
#pragma once

#include "game/ui/model/list_fill.h"
#include "game/ui/model/popup_window.h"

struct UIChangeGun : PopupWindow {
  // Its item. A window that is closed without a choice ends whoever waits for it.
  static Task<int> Show(int defaultId, bool bSelect = false, bool fromEndless = false);

  void Bind() override;
  void OnAwake(int defaultId, bool bSelect, bool fromEndless, const CompletionSource<int>& answer);

private:
  bool IsTaken(int gunItemId) const; // by another hero of the endless run
  void DoSelect(int gunItemId);
  void Confirm();

  int m_curSelectId = -1;
  bool m_fromEndless = false;
  CompletionSource<int> m_answer;
  ListFill m_list;
};
