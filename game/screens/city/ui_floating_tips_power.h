// A bubble that shows when the next point of stamina is restored.
#pragma once

#include "game/ui/widgets/ui_floating_tips.h"

struct UIFloatingTipsPower : UIFloatingTips {
  static void Show();
  void OnUpdate(float deltaTime) override;

private:
  static inline std::weak_ptr<UIFloatingTipsPower> Inst;
  float m_timer = 0; // seconds since the countdown was updated
};
