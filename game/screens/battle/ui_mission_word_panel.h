// What is different tonight, in the newspaper. The battle waits for its reader.
#pragma once

#include "game/ui/model/popup_window.h"

#include <vector>

struct UIMissionWordPanel : PopupWindow {
  static void Show(const std::vector<int>& words); // one at a time

  void OnAwake(const std::vector<int>& words);
  void OnDispose() override;

private:
  static inline std::weak_ptr<UIMissionWordPanel> inst;
};
