// One step of a skill tree: its ring tells how rare it is. A tap tells what the skill does.
#pragma once

#include "game/ui/model/ui_object.h"

// Where the tree stands, which decides on the marks of its steps.
enum class ESkillTreeStyle : int { Pause, Select, Lobby, Library, FullMode };

struct UISkillSelectIconSmall : UIObject {
  // `disable`: the other branch was taken.
  static std::shared_ptr<UISkillSelectIconSmall> Create(Node parent, int skillId, bool learned, bool disable,
                                                        ESkillTreeStyle style);
  void Select(bool b); // it is the one on offer

  void Bind() override;
  void OnAwake(int skillId, bool learned, bool disable, ESkillTreeStyle style);

private:
  ESkillTreeStyle m_style{};
  Ref<UIImage> m_frame, m_image;
  Ref<UIElement> m_select, m_learned, m_ban, m_mask;
};
