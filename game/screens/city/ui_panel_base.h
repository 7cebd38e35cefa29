// Base class of the panels on the power-up page. Each one has a tab.
#pragma once

#include "game/ui/model/ui_object.h"

enum class EModule : int;

struct UIPanelBase : UIObject {
  virtual EModule Module() const = 0; // the module that unlocks the panel and names its tab
  virtual void OnSwitchOn() = 0;      // called each time the panel is shown
  virtual void OnSwitchOff() = 0;
  virtual bool NeedRedTip() = 0;     // whether the panel's tab shows a red dot
  virtual void RefreshRedTips() = 0; // called after relevant events while the panel is visible
  virtual bool NeedNewTip() { return false; }
};
