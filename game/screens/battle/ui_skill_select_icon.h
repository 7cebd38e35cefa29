// The icon of a skill on a card. Ring colour and stars show the rarity.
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
