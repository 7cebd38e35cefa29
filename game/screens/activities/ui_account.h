// The player's progress flies on a cloud, and he holds the string: he signs in with a provider's account, signs out
// again, or sends his record there by hand.
#pragma once

#include "game/services/ports.h"
#include "game/ui/model/popup_window.h"

struct UIAccount : PopupWindow {
  static Task<> Show(); // ends with the window

  void Bind() override;
  void OnAwake(const CompletionSource<>& back = {});
  void OnDispose() override { m_back.set(); }

  // No button leads here: Apple's stays hidden.
  Task<> OnClickApple();

private:
  Task<> Refresh(bool isLogout);
  void ShowConnecting();
  void ShowState();
  bool ShowProvider(const Ref<UIButton>& button, EProvider provider, bool linked);

  Task<> Link(Task<bool> (*login)());
  void Unlink();
  Task<> Upload();
  Task<> Download();

  static inline bool m_busy = false; // also of a window that has closed meanwhile
  static inline double m_lastUpdateTime = -60;

  CompletionSource<> m_back;
  Ref<UIText> m_desc, m_desc2;
  Ref<UIButton> m_google, m_meta, m_apple, m_logout, m_upload, m_download;
  float m_height = 0;
};
