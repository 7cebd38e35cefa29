// A row with the skill that a star gives a hero, gray while locked.
#pragma once

#include "game/ui/model/ui_object.h"

struct UIHeroStarLabel : UIObject {
  static std::shared_ptr<UIHeroStarLabel> Create(Node parent, int heroSkillId, int star, bool locked = false);

  void Bind() override;
  void OnAwake(int heroSkillId, int star, bool locked);

private:
  Node m_skillSlot;
  Ref<UIText> m_desc;
};
