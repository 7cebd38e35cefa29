// A window that pops up over the others: its panel "Bg" (or the whole of it, for a bubble), and its ways out, the cross
// and the ground around it.
//
//   void UIHelp::Bind() {
//     PopupWindow::Bind();
//     m_desc = findText("Bg/Desc");
//   }
#pragma once

#include "game/ui/model/ui_object.h"

enum class EUISound : int;

struct PopupWindow : UIObject {
  void Bind() override;
  void OnShown() override; // pops in, with a sound

protected:
  virtual void GoBack() { close(); } // whoever taps a way out
  virtual EUISound OpenSound() const;
  Ref<UIElement> m_bg;
};
