// A skill's symbol on its card: the ring and the stars tell how rare it is.
#pragma once

#include "game/ui/model/ui_object.h"

struct SkillSelectDeploy;

struct UISkillSelectIcon : UIObject {
  void Refresh(const SkillSelectDeploy& skill);
  void Bind() override;

private:
  Ref<UIImage> m_frame, m_image;
  Ref<UIStar> m_star;
};
