/*
 * Shows a tab as on or off and as locked or open, with a caption and a tap handler that Refresh
 * supplies after Bind.
 */
#include "game/ui/ui_tab_bottom.h"

#include "game/ui/ui_color_helper.h"
#include "game/ui/ui_text.h"

namespace {
constexpr float kBeside = 16, kBesideLock = 72; // room at the caption's sides
}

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
  m_text->color = UIColorHelper::Named(isOn ? "night" : "cream");
}

void UITabBottom::SetLock(bool on) {
  m_lock->SetActive(on);
  m_text->node.setInsets({.left = on ? kBesideLock : kBeside, .right = kBeside});
  // SetIsOn writes this colour too, so the later call decides it: SetLock(false) after
  // SetIsOn(true) turns the caption from night to cream.
  m_text->color = UIColorHelper::Named(on ? "quiet" : "cream");
}
