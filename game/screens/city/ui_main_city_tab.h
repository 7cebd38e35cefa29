// A page of the main city. All five live as long as the city does: hidden ones hear events and get frames, too.
#pragma once

#include "game/ui/model/ui_object.h"

#include <any>

struct UIMainCityTab : UIObject {
  virtual bool NeedRedTip() = 0; // something waits for the player here
  virtual bool NeedNewTip() { return false; }
  virtual void onOpen() {} // once, a moment after the city has opened
  // The player has gone to some page: this one when it is on. `param` says where on the page, see SwitchToTab.
  virtual void onSwitch([[maybe_unused]] bool isOn, [[maybe_unused]] const std::any& param) {}

  void OnUpdate(float deltaTime) override; // a page with frames of its own calls this first

private:
  float m_openTimer = 0;
  bool m_bShowed = false;
};
