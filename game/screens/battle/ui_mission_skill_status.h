// The icon and count of a skill, below the hero's hearts.
#pragma once

#include "game/ui/model/ui_object.h"

struct UIMissionSkillStatus : UIObject {
  int SkillId = 0;
  int CurCount = 1; // the number on the icon

  static std::shared_ptr<UIMissionSkillStatus> Create(Node parent, int skillId, std::string_view icon);
  void AddCount(int ct); // adds `ct` to the number on the icon
  void SetText(std::string_view txt);

  void Bind() override;
  void OnAwake(int skillId, std::string_view icon);

private:
  Ref<UIImage> m_icon;
  Ref<UIText> m_txt;
};
