// What a page says of a hero or gun that the player does not own yet: where it comes from or what it costs, and what
// owning it brings.
#pragma once

#include "game/ui/model/ui_object.h"

#include <string>

struct UIUnlockInfo : UIObject {
  struct Info {
    std::string productId;  // sold when it has one
    std::string unlockHint; // it comes from otherwise
    std::string bonus;
  };
  void Show(const Info& info);
  void Hide();

  void Bind() override;
  void OnAwake() {}

private:
  Ref<UIElement> m_panel, m_title, m_reward;
  Ref<UIButton> m_purchase;
};
