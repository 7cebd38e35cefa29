// The card of a class of skills, with its tree: in a battle's break, and in the library, where classes that the player
// does not own are covered.
#pragma once

#include "game/ui/model/ui_object.h"

#include <vector>

struct UISkillTree;

struct UISkillTreeLabel : UIObject {
  // `firstSkillId` is any skill of the class.
  static std::shared_ptr<UISkillTreeLabel> Create(Node parent, const std::vector<int>& learnedSkills, int skillClassId,
                                                  int firstSkillId, bool fromLibrary);

  void Bind() override;
  void OnAwake(const std::vector<int>& learnedSkills, int skillClassId, int firstSkillId, bool fromLibrary);

private:
  void CoverUnlessOwned(int skillClassId);

  Ref<UIText> m_name, m_unlockTxt;
  Ref<UIElement> m_cover;
  std::shared_ptr<UISkillTree> m_tree;
};
