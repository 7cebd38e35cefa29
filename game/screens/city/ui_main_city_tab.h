// Base class of the five pages of the main city. Hidden pages still receive events and updates.
#pragma once

#include "game/ui/model/ui_object.h"

#include <any>

struct UIMainCityTab : UIObject {
  virtual bool NeedRedTip() = 0;              // whether the tab shows a red dot
  virtual bool NeedNewTip() { return false; } // whether the tab shows the flag "new"
  virtual void onOpen() {}                    // called once, 0.1 s after the page was created
  // Called on all pages when the player switches between them; `isOn` is true for the page he opens. For `param`, see
  // UIMainCity::SwitchToTab.
  virtual void onSwitch([[maybe_unused]] bool isOn, [[maybe_unused]] const std::any& param) {}

  void OnUpdate(float deltaTime) override; // overrides must call it

private:
  float m_openTimer = 0;
  bool m_bShowed = false; // onOpen was called
};
