// A row with a skill that a hero gets at a certain level.
#pragma once

#include "game/ui/model/ui_object.h"

struct UIHeroLevelLabel : UIObject {
  static std::shared_ptr<UIHeroLevelLabel> Create(Node parent, int heroSkillId, int level, bool locked, bool isNext);

  void Bind() override {}
  void OnAwake(int heroSkillId, int level, bool locked, bool isNext);
};
