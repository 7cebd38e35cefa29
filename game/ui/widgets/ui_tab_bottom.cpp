/*
 * Draws a tab from two independent states, selected and locked. SetIsOn and SetLock only store
 * their state and call Show, which derives the whole look from both, so they can be called in any
 * order. The red dot is separate.
 */
#include "game/ui/widgets/ui_tab_bottom.h"

#include "game/ui/formats/ui_color_helper.h"
#include "game/ui/model/ui_text.h"

WINDOW(UITabBottom, "UI/Parts/Tab")

namespace {
constexpr float kInset = 16, kInsetWithLock = 72; // left and right margin of the caption
}

void UITabBottom::Bind() {
  m_btn = findButton("");
  m_objOn = findObject("On");
  m_objOff = findObject("Off");
  m_text = findText("txt");
  m_red = findObject("red");
  m_lock = findObject("lock");
  SetRed(false);
  Show();
}

void UITabBottom::Refresh(std::string_view txt, engine::Handler<> onClick) {
  m_text->setText(txt);
  m_btn->clicks.set(std::move(onClick));
}

void UITabBottom::SetIsOn(bool isOn) {
  m_isOn = isOn;
  Show();
}
void UITabBottom::SetLock(bool on) {
  m_locked = on;
  Show();
}

void UITabBottom::Show() {
  m_objOn->SetActive(m_isOn);
  m_objOff->SetActive(!m_isOn);
  m_lock->SetActive(m_locked);
  // Only the left margin grows, to make room for the lock.
  m_text->node.setInsets({.left = m_locked ? kInsetWithLock : kInset, .right = kInset});
  // Selection wins over the lock: a tab that is both gets "night", not "quiet".
  m_text->color = UIColorHelper::ColorByName(m_isOn ? "night" : m_locked ? "quiet" : "cream");
}
