// Shows a price above a button: the item, the owned amount and the required amount (template UI/Parts/Cost).
#pragma once

#include "game/ui/model/ui_object.h"

struct UICost : UIObject {
  // Returns whether the player can pay. If not, shows a message. Doesn't spend anything.
  bool CheckEnough() const;
  bool CanPay() const { return m_canPay; }
  // An item id or count of 0 means free: the price is hidden.
  void Show(int itemId, int count);
  void Hide() { Show(0, 0); }

  void Bind() override;
  void OnAwake() {}

private:
  bool m_canPay = true;
  std::string m_itemName;
  Ref<UIImage> m_icon;
  Ref<UIText> m_text;
};
