#include "game/ui/model/popup_window.h"

#include "game/shell/ui_sound.h"
#include "game/ui/motion/ui_ani_helper.h"

void PopupWindow::Bind() {
  m_bg = findObject("Bg");
  for (const char* way : {"BtnBack", "BtnBlack", "Dimed", "Bg/BtnClose"})
    if (const auto button = root->node.find<UIButton>(way)) button->clicks.add([this] { GoBack(); });
}

void PopupWindow::OnShown() {
  UISound::Play(EUISound::OpenView);
  UIAniHelper::DoScaleOpen(m_bg->node);
}
