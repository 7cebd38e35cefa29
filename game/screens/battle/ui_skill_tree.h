// A class of skills as a row of steps joined by lines: one skill a step, or two that exclude each other. It is bound on
// the "SkillTree" of a card.
#pragma once

#include "game/screens/battle/ui_skill_select_icon_small.h"

#include <vector>

struct SkillSelectDeploy;

struct UISkillTree : UIObject {
  // Draws the class of that skill, once. `m_skillId` is the one on offer, 0 for none.
  void Refresh(const std::vector<int>& learnedSkills, int m_skillId, const SkillSelectDeploy& selectDp,
               ESkillTreeStyle style);

  void Bind() override;

private:
  using Step = std::vector<Node>; // one picture, or the upper and the lower; none when the table is wrong

  Step MakeStep(int index, const std::vector<const SkillSelectDeploy*>& skills, const std::vector<int>& learnedSkills,
                int m_skillId, ESkillTreeStyle style) const;
  void DrawLines(const Step& prev, const Step& curr) const;
  void DrawLine(Node from, Node to) const;

  Node m_center, m_top, m_bottom, m_lineRoot, m_line;
};
