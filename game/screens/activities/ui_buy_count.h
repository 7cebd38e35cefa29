// Sells one more attempt at a challenge for today, for diamonds or for watching an ad.
#pragma once

#include "game/shell/mission_param.h"
#include "game/ui/model/popup_window.h"
#include "game/ui/model/refresh_trigger.h"

struct UIBuyCount : PopupWindow {
  static void Show(EChallengeType type, engine::Handler<> onSuccess); // `onSuccess` is called after each purchase

  void Bind() override;
  void OnAwake(EChallengeType type, const engine::Handler<>& onSuccess);
  void OnUpdate(float deltaTime) override;

private:
  void Refresh();
  void Buy();
  Task<> WatchAd();
  void OnBought();

  EChallengeType m_type{};
  engine::Handler<> m_onSuccess;
  Ref<UIText> m_usedUpText;
  Ref<UIElement> m_desc;
  Ref<UIButton> m_btnOk, m_btnAd;
  bool m_busy = false;
  RefreshTrigger m_refreshTrigger;
};
