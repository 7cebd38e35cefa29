// A window that pops up over the others. Its panel is the node "Bg", or the root if there is none; a close button and
// the backdrop close it.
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
  void OnShown() override; // plays the opening animation and sound

protected:
  virtual void GoBack() { close(); } // called by the close button and the backdrop
  virtual EUISound OpenSound() const;
  Ref<UIElement> m_bg;
};
