// A row with the skill that a star gives a hero, gray while locked.
#pragma once

#include "game/ui/model/ui_object.h"

struct UIHeroStarLabel : UIObject {
  static std::shared_ptr<UIHeroStarLabel> Create(Node parent, int heroSkillId, int star, bool bLock = false);

  void Bind() override;
  void OnAwake(int heroSkillId, int star, bool bLock);

private:
  Node m_skillSlot;
  Ref<UIText> m_desc;
};
