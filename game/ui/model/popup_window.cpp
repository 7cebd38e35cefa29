/*
 * Connects the closing controls and plays the opening effects. Bind must run before OnShown, which
 * animates the panel that Bind chose.
 */
#include "game/ui/model/popup_window.h"

#include "game/shell/ui_sound.h"
#include "game/ui/motion/ui_ani_helper.h"

void PopupWindow::Bind() {
  m_bg = root->node.find("Bg") ? findObject("Bg") : root;
  // Paths that the template lacks are skipped.
  for (const char* path : {"BtnBack", "BtnBlack", "Dimed", "BtnClose", "Bg/BtnClose"})
    if (const auto button = root->node.find<UIButton>(path)) button->clicks.add([this] { GoBack(); });
}

void PopupWindow::OnShown() {
  UISound::Play(OpenSound());
  UIAniHelper::DoScaleOpen(m_bg->node);
}

EUISound PopupWindow::OpenSound() const { return EUISound::OpenView; }
