// A tab of a window with caption, red dot and lock, bound to a part of the window's template.
#pragma once

#include "game/ui/model/ui_object.h"

struct UITabBottom : UIObject {
  void Refresh(std::string_view txt, engine::Handler<> onClick);
  void SetIsOn(bool isOn);
  void SetRed(bool on) { m_red->SetActive(on); } // shows or hides the red dot
  void SetLock(bool on);

  void Bind() override;

private:
  void Show();

  Ref<UIButton> m_btn;
  Ref<UIElement> m_objOn, m_objOff, m_red, m_lock;
  Ref<UIText> m_text;
  bool m_isOn = false, m_locked = false;
};
