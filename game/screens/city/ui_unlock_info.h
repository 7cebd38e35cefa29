// Explains how to get a hero or gun that the player doesn't own: its price or where it is found, and the bonus for
// owning it.
#pragma once

#include "game/ui/model/ui_object.h"

#include <string>

struct UIUnlockInfo : UIObject {
  struct Info {
    std::string productId;  // store product, empty if not sold
    std::string unlockHint; // how to get it, if not sold
    std::string bonus;
  };
  void Show(const Info& info);
  void Hide();

  void Bind() override;
  void OnAwake() {}

private:
  Ref<UIElement> m_panel, m_title, m_reward;
  Ref<UIButton> m_btnPurchase;
};
