// An on/off switch. Windows create it with bindWidget.
#pragma once

#include "game/ui/model/ui_object.h"

struct UIBtnSwitch : UIObject {
  // `onStateChange` is called only when the player taps the switch.
  void Refresh(bool isOn, engine::Handler<bool> onStateChange);

  void Bind() override;

private:
  void SetOn(bool isOn);
  void Show() const;

  Ref<UIElement> m_rootOn, m_rootOff;
  bool m_isOn = false;
  engine::Handler<bool> m_onStateChange;
};
