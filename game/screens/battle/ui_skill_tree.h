// Draws a skill class as a tree: steps joined by lines. A step has one skill, or two that exclude each other. Bound to
// the node "SkillTree" of a card.
#pragma once

#include "game/screens/battle/ui_skill_select_icon_small.h"

#include <vector>

struct SkillSelectDeploy;

struct UISkillTree : UIObject {
  // Draws the skill tree of the class that `skillOfClass` belongs to. Call it only once per object. `offeredSkillId` is
  // 0 if no skill is offered.
  void Refresh(const std::vector<int>& learnedSkills, int offeredSkillId, const SkillSelectDeploy& skillOfClass,
               ESkillTreeStyle style);

  void Bind() override;

private:
  using Step = std::vector<Node>; // one icon, or the upper and the lower one; empty if the table has errors

  Step MakeStep(int index, const std::vector<const SkillSelectDeploy*>& skills, const std::vector<int>& learnedSkills,
                int offeredSkillId, ESkillTreeStyle style) const;
  void DrawLines(const Step& prev, const Step& curr) const;
  void DrawLine(Node from, Node to) const;

  // m_center holds single skills, m_top and m_bottom the two skills of a step. m_line is copied for each line.
  Node m_center, m_top, m_bottom, m_lineRoot, m_line;
};
