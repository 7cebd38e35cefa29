// One way from the fight page to another screen: where its button stands, when it is there, and what it tells.
#pragma once

#include "game/meta/data/enums.h"

#include <functional>
#include <string>
#include <vector>

enum class EModuleBtnSlot : int { Left, Right, Extra, MidRight, MidLeft }; // Extra: in the menu

struct BtnModuleData {
  EModule module{}; // its item gives icon and name
  EModuleBtnSlot slot{};
  std::function<void()> onClick{};
  std::function<bool()> showCheck{}, redCheck{}; // none: always shown, never red
  std::function<std::string()> onTimer{};        // the time left, "" for none
  std::string Name{};                            // in place of the item's
  bool ManualIcon = false;                       // whoever owns the button sets the icon
  bool CheckSync = false;                        // needs the server's time
  bool UseBg2 = false;                           // stands out

  static const std::vector<BtnModuleData>& All(); // in the order in which they stand
};
