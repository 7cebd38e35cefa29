// A panel of the power-up page, behind a tab of its own.
#pragma once

#include "game/ui/model/ui_object.h"

enum class EModule : int;

struct UIPanelBase : UIObject {
  virtual EModule Module() const = 0; // of the panel and of its tab
  virtual void OnSwitchOn() = 0;      // each time it is shown
  virtual void OnSwitchOff() = 0;
  virtual bool NeedRedTip() = 0;
  virtual void RefreshRedTips() = 0; // after news, while it is shown
  virtual bool NeedNewTip() { return false; }
};
