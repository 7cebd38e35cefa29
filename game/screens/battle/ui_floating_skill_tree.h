// A class of skills at a glance, above the finger. One at a time.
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
