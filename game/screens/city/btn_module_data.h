// The ways from the fight page to other screens: where each button stands, when it is there, and what it tells.
#pragma once

#include "game/meta/data/enums.h"

#include <string>
#include <string_view>
#include <vector>

enum class EModule : int;

enum class EModuleBtnSlot : int { Left, Right, Extra, MidRight, MidLeft }; // Extra: a sign of the menu

struct BtnModuleData {
  EModule module{}; // whose item gives icon and name
  EModuleBtnSlot slot{};
  bool (*showCheck)() = nullptr;      // none: to whoever owns the module
  bool (*redCheck)() = nullptr;       // none: never
  std::string (*onTimer)() = nullptr; // the time that is left; "" for none
  void (*onClick)() = nullptr;        // none: opens the module's window
  std::string_view Name{};            // a text's id, in place of the item's name
  bool ManualIcon = false;            // the page gives it
  bool CheckSync = false;             // can't be entered while nobody knows the time
  bool UseBg2 = false;                // stands out

  static const std::vector<BtnModuleData>& All(); // in the order in which they stand

  bool Shown() const;
  bool Red() const { return redCheck && redCheck(); }
  std::string Label() const;
  bool Open() const; // false, after a word to the player, when it can't be entered now
};
