/*
 * A tab with a caption, a red dot and a lock, each set on its own. OnAwake starts it without dot
 * and lock, and Refresh supplies the caption and the handler.
 */
#include "game/ui/widgets/ui_tab_day.h"

#include "game/ui/model/ui_text.h"
#include "game/ui/motion/icon_hint_ani.h"

WINDOW(UITabDay, "UI/Comps/UITabDay")

void UITabDay::Bind() {
  m_btn = findButton("");
  m_selectedBg = findObject("On");
  m_red = findObject("RedPoint");
  m_lock = findObject("lock");
  m_text = findText("Text");
  // The hint sits on the tab's root, not on the dot, so SetRed has to switch both.
  m_redHint = root->node.getOrAdd<IconHintAni>();
}

void UITabDay::OnAwake() {
  SetRed(false);
  SetLock(false);
}

void UITabDay::Refresh(std::string_view name, engine::Handler<> onClick) {
  m_text->setText(std::string(name));
  m_btn->clicks.set(std::move(onClick));
}

void UITabDay::SetRed(bool on) {
  m_red->SetActive(on);
  m_redHint->EnableHint(on);
}

void UITabDay::SetLock(bool on) {
  m_lock->SetActive(on);
  m_btn->setEnabled(!on);
}
