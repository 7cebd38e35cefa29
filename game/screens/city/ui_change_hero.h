// The player chooses one of his heroes.
#pragma once

#include "game/ui/model/list_fill.h"
#include "game/ui/model/popup_window.h"

struct UIChangeHero : PopupWindow {
  // Returns the item id of the hero. Closing the window without a choice cancels the awaiting coroutine. `beforeBattle`
  // only changes the title. `fromExpedition` shows the heroes' fatigue, `fromEndless` their level and gun in the
  // endless run.
  static Task<int> Show(int defaultId, bool beforeBattle = false, bool fromExpedition = false,
                        bool fromEndless = false);

  void Bind() override;
  void OnAwake(int defaultId, bool beforeBattle, int iconFlags, const CompletionSource<int>& answer);

private:
  void DoSelect(int heroItemId);

  int m_curSelectId = -1;
  CompletionSource<int> m_answer;
  ListFill m_list;
};
