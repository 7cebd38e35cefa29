// A bubble at the last touch position that describes a skill. Opening one closes the previous one.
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
