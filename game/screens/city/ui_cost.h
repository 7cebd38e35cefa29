// What a step costs: the item, how many the player has, and how many it takes (UI/Parts/Cost).
#pragma once

#include "game/ui/model/ui_object.h"

struct UICost : UIObject {
  // False, after a word to the player, when he has too few.
  bool CheckEnough() const;
  bool Enough() const { return m_enough; }
  // Hidden, and always enough, when nothing is asked for.
  void Show(int itemId, int count);
  void Hide() { Show(0, 0); }

  void Bind() override;
  void OnAwake() {}

private:
  bool m_enough = true;
  std::string m_itemName;
  Ref<UIImage> m_icon;
  Ref<UIText> m_text;
};
