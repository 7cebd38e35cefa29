// Describes the buttons of the fight page that open other screens: position, visibility, red dot and countdown.
#pragma once

#include "game/meta/data/enums.h"

#include <string>
#include <string_view>
#include <vector>

enum class EModule : int;

enum class EModuleBtnSlot : int { Left, Right, Extra, MidRight, MidLeft }; // position on the page; Extra: in the menu

struct BtnModuleData {
  EModule module{}; // its row in the items table gives the default icon and name
  EModuleBtnSlot slot{};
  bool (*showCheck)() = nullptr;      // whether to show the button; null: if the player owns the module
  bool (*redCheck)() = nullptr;       // whether to show the red dot; null: never
  std::string (*onTimer)() = nullptr; // text of the countdown, empty to hide it
  void (*onClick)() = nullptr;        // null: opens the module's window
  std::string_view Name{};            // text id that replaces the item's name
  bool ManualIcon = false;            // the page sets the icon
  bool CheckSync = false;             // can't be opened while the server time is unknown
  bool UseBg2 = false;                // uses a highlighted background

  static const std::vector<BtnModuleData>& All(); // in display order

  bool IsShown() const;
  bool Red() const { return redCheck && redCheck(); } // whether to show the red dot
  std::string Label() const;
  bool Open() const; // returns false and shows the reason if the screen can't be opened now
};
