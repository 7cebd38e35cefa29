#include "game/ui/ui_tab_bottom.h"

#include "game/ui/ui_text.h"

void UITabBottom::Bind() {
  m_btn = findButton("");
  m_objOn = findObject("On");
  m_objOff = findObject("Off");
  m_text = findText("txt");
  m_red = findObject("red");
  m_lock = findObject("lock");
  SetRed(false);
  SetLock(false);
}

void UITabBottom::Refresh(std::string_view txt, engine::Handler<> onClick) {
  m_text->setText(txt);
  m_btn->clicks.set(std::move(onClick));
}

void UITabBottom::SetIsOn(bool isOn) {
  m_objOn->SetActive(isOn);
  m_objOff->SetActive(!isOn);
}
