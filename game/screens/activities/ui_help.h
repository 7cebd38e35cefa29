// Shows the rules of a game mode.
#pragma once

#include "game/ui/model/popup_window.h"

struct UIHelp : PopupWindow {
  static void Show(std::string_view text); // `text` is translated already

  void Bind() override;
  void OnAwake(std::string_view text);

private:
  Ref<UIText> m_desc;
};
