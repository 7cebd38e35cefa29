/*
 * Keeps an on/off state and shows the root that matches it; a tap on a root's background asks for
 * the opposite state, and a real change is stored, reported and then drawn.
 */
#include "game/ui/widgets/ui_btn_switch.h"

WINDOW(UIBtnSwitch, "UI/Parts/Switch")

void UIBtnSwitch::Bind() {
  m_rootOn = findObject("On");
  m_rootOff = findObject("Off");
  findButton("On/Bg")->clicks.add([this] { SetOn(false); });
  findButton("Off/Bg")->clicks.add([this] { SetOn(true); });
}

void UIBtnSwitch::Refresh(bool isOn, engine::Handler<bool> onStateChange) {
  m_isOn = isOn;
  m_onStateChange = std::move(onStateChange);
  Show();
}

void UIBtnSwitch::SetOn(bool isOn) {
  if (m_isOn == isOn) return;
  m_isOn = isOn;
  m_onStateChange(isOn);
  Show();
}

void UIBtnSwitch::Show() const {
  m_rootOn->SetActive(m_isOn);
  m_rootOff->SetActive(!m_isOn);
}
