// The player chooses one of his guns.
#pragma once

#include "game/ui/model/list_fill.h"
#include "game/ui/model/popup_window.h"

struct UIChangeGun : PopupWindow {
  // Returns the item id of the gun. Closing the window without a choice cancels the awaiting coroutine. `beforeBattle`
  // only changes the title. `fromEndless` excludes the guns of heroes in the endless run.
  static Task<int> Show(int defaultId, bool beforeBattle = false, bool fromEndless = false);

  void Bind() override;
  void OnAwake(int defaultId, bool beforeBattle, bool fromEndless, const CompletionSource<int>& answer);

private:
  bool IsTaken(int gunItemId) const; // whether another hero of the endless run uses the gun
  void DoSelect(int gunItemId);
  void Confirm();

  int m_curSelectId = -1;
  bool m_fromEndless = false;
  CompletionSource<int> m_answer;
  ListFill m_list;
};
