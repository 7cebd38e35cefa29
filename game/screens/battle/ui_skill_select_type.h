// A label with the damage type of a skill.
#pragma once

#include "game/shell/table_enums.h"
#include "game/ui/model/ui_object.h"

struct UISkillSelectType : UIObject {
  static std::shared_ptr<UISkillSelectType> Create(Node parent, ESkillClassType type, int rarity);

  void Bind() override;
  void OnAwake(ESkillClassType type, int rarity);

private:
  Ref<UIText> m_txt;
  std::vector<Ref<UIElement>> m_backgrounds; // one background for each rarity
};
