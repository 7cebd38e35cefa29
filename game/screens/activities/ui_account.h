// Account window: signs the player in or out with a provider's account, and uploads or downloads his data on request.
#pragma once

#include "game/services/ports.h"
#include "game/ui/model/popup_window.h"

struct UIAccount : PopupWindow {
  static Task<> Show(); // the task ends when the window closes

  void Bind() override;
  void OnAwake(const CompletionSource<>& closed = {});
  void OnDispose() override { m_closed.set(); }

  // Never called: the Apple button stays hidden.
  Task<> OnClickApple();

private:
  Task<> Refresh(bool isLogout); // `isLogout` skips the automatic guest login
  void ShowConnecting();
  void ShowState();
  bool UpdateProviderButton(const Ref<UIButton>& button, EProvider provider, bool linked);

  Task<> Link(Task<bool> (*login)());
  void Unlink();
  Task<> Upload();
  Task<> Download();

  static inline bool m_busy = false; // static, because a request may outlive its window
  // Loop::time() of the last upload. -60 allows the first upload immediately.
  static inline double m_lastUpdateTime = -60;

  CompletionSource<> m_closed;
  Ref<UIText> m_desc, m_desc2; // m_desc2 asks guests to link an account
  Ref<UIButton> m_google, m_meta, m_apple, m_logout, m_upload, m_download;
  float m_fullPanelHeight = 0; // height with all account buttons
};
