// Daily login rewards for seven days.
#pragma once

#include "game/ui/model/popup_window.h"
#include "game/ui/model/refresh_trigger.h"

struct UISignData;

struct UISign : PopupWindow {
  static void Show();
  void OnAwake();
  void OnUpdate(float deltaTime) override;

private:
  void Refresh();

  RefreshTrigger m_refreshTrigger;
  // Kept so that Refresh can close the old items before it builds new ones.
  std::vector<std::shared_ptr<UIObject>> m_days;
};

struct UISignItem : UIObject {
  static std::shared_ptr<UISignItem> Create(Node parent, const UISignData& data, engine::Handler<> onClaim);

  // Nothing to do here: the setup depends on the day's data, which OnAwake receives.
  void Bind() override {}
  void OnAwake(const UISignData& data, const engine::Handler<>& onClaim);
};
