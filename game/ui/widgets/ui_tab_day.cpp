#include "game/ui/widgets/ui_tab_day.h"

#include "game/ui/model/ui_text.h"

void UITabDay::Bind() {
  m_btn = findButton("");
  m_on = findObject("On");
  m_red = findObject("RedPoint");
  m_lock = findObject("lock");
  m_text = findText("Text");
}

void UITabDay::OnAwake() {
  SetRed(false);
  SetLock(false);
}

void UITabDay::Refresh(std::string_view name, engine::Handler<> onClick) {
  m_text->setText(std::string(name));
  m_btn->clicks.set(std::move(onClick));
}
