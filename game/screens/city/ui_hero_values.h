// A hero's figure and attributes, for the hero page and the hero info window.
#pragma once

#include "game/ui/model/ui_object.h"

struct UIHeroValues : UIObject {
  void Refresh(int heroItemId);

  void Bind() override;
  void OnAwake() {}

private:
  void ShowModel(int heroItemId);

  Node m_modelSlot, m_model, m_hearts;
  Ref<UIElement> m_atk;
  Ref<UIStar> m_star;
  std::vector<std::shared_ptr<UIObject>> m_heartIcons;
};
