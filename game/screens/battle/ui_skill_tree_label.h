// A skill class with its tree, for the pause window and the skill library. In the library, classes that are still
// locked are hidden behind a cover.
#pragma once

#include "game/ui/model/ui_object.h"

#include <vector>

struct UISkillTree;

struct UISkillTreeLabel : UIObject {
  // `skillIdOfClass` is any skill of the class. `fromLibrary` covers the tree while the class is locked.
  static std::shared_ptr<UISkillTreeLabel> Create(Node parent, const std::vector<int>& learnedSkills, int skillClassId,
                                                  int skillIdOfClass, bool fromLibrary);

  void Bind() override;
  void OnAwake(const std::vector<int>& learnedSkills, int skillClassId, int skillIdOfClass, bool fromLibrary);

private:
  void CoverUnlessOwned(int skillClassId);

  Ref<UIText> m_name, m_unlockTxt;
  Ref<UIElement> m_cover;
  std::shared_ptr<UISkillTree> m_tree;
};
