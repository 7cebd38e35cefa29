// Patrol window: shows and claims the rewards earned while the player was away.
#pragma once

#include "game/ui/model/popup_window.h"

enum class EModule : int;

struct UIPatrol : PopupWindow {
  static void Show();

  void Bind() override;
  void OnAwake();
  void OnUpdate(float deltaTime) override;

private:
  void Refresh();
  void RefreshTimer();
  void RefreshButtons();
  void Claim();
  void OnRefreshRedTip(EModule module);

  Ref<UIText> m_txtTimer;
  Ref<UIButton> m_btnClaim;
  std::vector<std::shared_ptr<UIObject>> m_rewardIcons;
  // Seconds since the last update of the timer (m_updateTimer) and of the buttons (m_updateTimer2).
  float m_updateTimer = 0, m_updateTimer2 = 0;
};
