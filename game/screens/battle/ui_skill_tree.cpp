/*
 * Lays out the skills of a class as steps in three parallel rows and joins neighbouring steps with
 * lines. Refresh groups the skills by Index, lets MakeStep create the icons and spacers of each
 * step, forces a layout, and only then draws the lines from the icons' positions. Nothing is
 * removed at the start, so a second Refresh would put another tree into the same rows.
 */
#include "game/screens/battle/ui_skill_tree.h"

#include "engine/base/text.h"
#include "engine/ui/layout.h"
#include "game/shell/battle_tables.h"
#include "game/shell/dbg.h"

#include <algorithm>
#include <cmath>
#include <map>

using namespace engine;

namespace {

// Fills an unused cell, so that the steps of the three rows stay aligned.
void addSpacer(Node row, Node reference) {
  const Node spacer = makeNode("", row);
  spacer.addRect();
  spacer.setSize(reference.size());
}

} // namespace

void UISkillTree::Bind() {
  m_center = findRect("Center");
  m_top = findRect("Top");
  m_bottom = findRect("Bottom");
  m_lineRoot = findRect("LineRoot");
  m_line = findRect("LineRoot/Line");
  // The original line is only a template. DrawLine switches on each copy.
  m_line.setActive(false);
}

void UISkillTree::Refresh(const std::vector<int>& learnedSkills, int offeredSkillId,
                          const SkillSelectDeploy& skillOfClass, ESkillTreeStyle style) {
  // The map is sorted by Index, so its last key is the highest step.
  std::map<int, std::vector<const SkillSelectDeploy*>> byIndex;
  for (const SkillSelectDeploy* skill : SkillSelectDeploy::GetSkillClassList(skillOfClass.Class))
    byIndex[skill->Index].push_back(skill);

  std::vector<Step> steps;
  // Walks through every index from 0, so a gap in the table becomes an empty step that MakeStep
  // logs. With indexes 0, 1 and 3, step 2 is empty and no lines are drawn from 1 to 2 or from 2 to
  // 3. The check for an empty map must come first, because rbegin has no element to read there.
  for (int index = 0; !byIndex.empty() && index <= byIndex.rbegin()->first; ++index)
    steps.push_back(MakeStep(index, byIndex[index], learnedSkills, offeredSkillId, style));
  layoutNow(root->node); // the lines need the final positions of the icons
  for (std::size_t i = 1; i < steps.size(); ++i) DrawLines(steps[i - 1], steps[i]);
}

UISkillTree::Step UISkillTree::MakeStep(int index, const std::vector<const SkillSelectDeploy*>& skills,
                                        const std::vector<int>& learnedSkills, int offeredSkillId,
                                        ESkillTreeStyle style) const {
  const auto isLearned = [&](const SkillSelectDeploy* skill) {
    return std::ranges::find(learnedSkills, skill->id) != learnedSkills.end();
  };
  const auto addIcon = [&](Node row, const SkillSelectDeploy* skill, bool excluded) {
    const auto icon = UISkillSelectIconSmall::Create(row, skill->id, isLearned(skill), excluded, style);
    icon->Select(skill->id == offeredSkillId);
    return icon->root->node;
  };
  if (skills.empty()) {
    Dbg::LogError(formatText("UISkillSelectLabel:RefreshSkillTree failed, curIdx:{0} ", index));
    return {};
  }
  if (skills.size() == 1) {
    // A lone skill has no alternative that could exclude it. The icon is created before the
    // spacers because they copy its size.
    const Node singleIcon = addIcon(m_center, skills[0], false);
    addSpacer(m_top, singleIcon);
    addSpacer(m_bottom, singleIcon);
    return {singleIcon};
  }
  if (skills.size() == 2) {
    const bool upperLearned = isLearned(skills[0]), lowerLearned = isLearned(skills[1]);
    // A skill is excluded if only the other one is learned: with just the upper one learned, the
    // lower one is marked. If both or neither are learned, no mark is set. The upper icon must
    // stay first, since DrawLines pairs icons by position.
    const Step bothIcons{addIcon(m_top, skills[0], lowerLearned && !upperLearned),
                         addIcon(m_bottom, skills[1], upperLearned && !lowerLearned)};
    addSpacer(m_center, bothIcons[0]);
    return bothIcons;
  }
  // Reached with three or more skills. No icon or spacer is added, and the empty result makes
  // DrawLines skip the lines on both sides of this step.
  Dbg::LogError(formatText("Skill config error, has 3 group skills??, idx:{0} list.Count:{1}", index, skills.size()));
  return {};
}

void UISkillTree::DrawLines(const Step& prev, const Step& curr) const {
  if (prev.empty() || curr.empty())
    return Dbg::LogError(formatText("calc line error, not valid, prev:{0} curr:{1}", prev.size(), curr.size()));
  // Steps of equal size are joined in pairs: 1 to 1 gives one line, 2 to 2 gives upper to upper
  // and lower to lower, without crossing.
  if (prev.size() == curr.size()) {
    for (std::size_t i = 0; i < prev.size(); ++i) DrawLine(prev[i], curr[i]);
    return;
  }
  // Here one step has one icon and the other has two, so the line forks or merges: two lines in
  // total.
  for (const Node from : prev)
    for (const Node to : curr) DrawLine(from, to);
}

void UISkillTree::DrawLine(Node from, Node to) const {
  // In local coordinates, because the card may be scaled by its opening animation.
  const auto middleOf = [this](Node icon) {
    // Adding the row's position and subtracting that of m_lineRoot moves the point into the line
    // root's coordinates. This needs the rows and the line root to have the same parent. The
    // rect's centre corrects for a pivot that is not in the middle of the icon.
    const Node row = icon.parent();
    return vec2(icon.localPosition() + row.localPosition() - m_lineRoot.localPosition()) + icon.rect().centre();
  };
  const vec2 start = middleOf(from), delta = middleOf(to) - start;
  const Node line = m_line.clone(m_lineRoot);
  line.setActive(true);
  // The copy is stretched to the distance, centred between the icons and rotated. For a delta of
  // (30, 40) the length is 50, the offset from the start is (15, 20) and the angle is about 53
  // degrees. The thickness stays that of the template.
  line.setSize({glm::length(delta), line.height()});
  line.setLocalPosition(vec3(start + delta * 0.5f, 0));
  line.setAngleZ(glm::degrees(std::atan2(delta.y, delta.x)));
}
