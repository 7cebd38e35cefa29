// The rules of a game, on a blackboard as high as they are long.
#pragma once

#include "game/ui/model/popup_window.h"

struct UIHelp : PopupWindow {
  static void Show(std::string_view text); // in the player's language

  void Bind() override;
  void OnAwake(std::string_view text);

private:
  Ref<UIText> m_desc;
};
