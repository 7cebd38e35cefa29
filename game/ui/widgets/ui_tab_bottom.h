// A tab of a window, with a caption, a red dot and a lock. Windows create it with bindWidget.
#pragma once

#include "game/ui/model/ui_object.h"

struct UITabBottom : UIObject {
  // Sets the caption and the click handler.
  void Refresh(std::string_view txt, engine::Handler<> onClick);
  void SetIsOn(bool isOn);                       // selects or deselects the tab
  void SetRed(bool on) { m_red->SetActive(on); } // shows or hides the red dot
  void SetLock(bool on);

  void Bind() override;

private:
  // Updates the look of the tab.
  void Show();

  Ref<UIButton> m_btn;
  // m_objOn and m_objOff: backgrounds of the selected and the unselected tab.
  Ref<UIElement> m_objOn, m_objOff, m_red, m_lock;
  Ref<UIText> m_text;
  bool m_isOn = false, m_locked = false;
};
