// A class of skills as a row of steps joined by lines: one skill a step, or two that exclude each other. It is bound on
// the "SkillTree" of a card.
#pragma once

#include "game/screens/battle/ui_skill_select_icon_small.h"

#include <vector>

struct SkillSelectDeploy;

struct UISkillTree : UIObject {
  // Any skill of the class will do; `m_skillId` is the one that is offered, 0 for none.
  void Refresh(const std::vector<int>& learnedSkills, int m_skillId, const SkillSelectDeploy& selectDp,
               ESkillTreeStyle style);

  void Bind() override;
};
