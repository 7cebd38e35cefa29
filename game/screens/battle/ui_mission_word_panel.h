// Lists the special rules of the current mission, and pauses the battle.
#pragma once

#include "game/ui/model/popup_window.h"

#include <vector>

struct UIMissionWordPanel : PopupWindow {
  static void Show(const std::vector<int>& ruleIds); // does nothing if the panel is open already

  void OnAwake(const std::vector<int>& ruleIds);
  void OnDispose() override;

private:
  static inline std::weak_ptr<UIMissionWordPanel> inst;
};
