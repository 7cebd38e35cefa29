// Lists all attributes of a hero with a gun, including the player's global bonuses.
#pragma once

#include "game/ui/model/popup_window.h"

struct UIAttrPanel : PopupWindow {
  static void Show(int heroItemId, int gunItemId);

  void OnAwake(int heroItemId, int gunItemId);

private:
  void Add(std::string_view grid, std::string_view name, const std::string& value);
};
