// A bubble at the last touch position with the skill tree of a class. Opening one closes the previous one.
#pragma once

#include "game/ui/model/ui_object.h"

struct UISkillTree;

struct UIFloatingSkillTree : UIObject {
  static std::shared_ptr<UIFloatingSkillTree> Show(int classId);

  void Bind() override;
  void OnAwake(int classId);

private:
  static inline std::weak_ptr<UIFloatingSkillTree> Inst;

  Ref<UIText> m_name;
  std::shared_ptr<UISkillTree> m_tree;
};
