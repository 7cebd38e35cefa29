// Asks the player to rate the game in the store, and gives a reward for it.
#pragma once

#include "game/ui/model/popup_window.h"

struct UIComment : PopupWindow {
  static void Show();
  static void ShowInQueue();

  void Bind() override;
  void OnAwake(const CompletionSource<>& back = {});
  void OnDispose() override { m_back.set(); }

private:
  Task<> Go();

  bool m_busy = false;
  CompletionSource<> m_back;
};
