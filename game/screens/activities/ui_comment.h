// Asks the player to rate the game in the store, and gives a reward for it.
#pragma once

#include "game/ui/model/popup_window.h"

struct UIComment : PopupWindow {
  static void Show();
  static void ShowInQueue();

  void Bind() override;
  void OnAwake(const CompletionSource<>& closed = {});
  void OnDispose() override { m_closed.set(); }

private:
  Task<> OpenStore();

  bool m_busy = false;
  CompletionSource<> m_closed;
};
