// Language selection. Changing the language restarts the lobby.
#pragma once

#include "game/ui/model/popup_window.h"

struct LanguageTypeDeploy;

struct UILanguageSelect : PopupWindow {
  static void Show();
  void OnAwake();
};

struct UILanguageSelectBtn : UIObject {
  static std::shared_ptr<UILanguageSelectBtn> create(Node parent, const LanguageTypeDeploy& language);

  void Bind() override {}
  void OnAwake(const LanguageTypeDeploy& language);

private:
  Task<> Choose(const LanguageTypeDeploy& language);
  // Handed to BusyGuard in Choose, so that a second tap does nothing while the first still waits
  // for the dialog or the save.
  bool m_busy = false;
};
