// A skill in words, above the finger. One at a time.
#pragma once

#include "game/ui/model/ui_object.h"

struct UIFloatingSkillTips : UIObject {
  static std::shared_ptr<UIFloatingSkillTips> Show(int skillId);

  void Bind() override;
  void OnAwake(int skillId);

private:
  static inline std::weak_ptr<UIFloatingSkillTips> Inst;

  Ref<UIText> m_name, m_desc;
};
