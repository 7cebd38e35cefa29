/*
 * Fills an icon from a skill's table row; Bind must have found the images and stars before Refresh
 * is called.
 */
#include "game/screens/battle/ui_skill_select_icon.h"

#include "game/shell/battle_tables.h"
#include "game/ui/formats/ui_color_helper.h"
#include "game/ui/model/ui_image.h"
#include "game/ui/widgets/ui_star.h"

void UISkillSelectIcon::Bind() {
  m_frame = findImage("");
  m_star = findUIStar("On");
  m_image = findImage("Image");
}

void UISkillSelectIcon::Refresh(const SkillSelectDeploy& skill) {
  // Stars and frame colour both come from Rarity, so they can't disagree.
  m_star->SetStar(skill.Rarity);
  m_image->SetSprite(skill.icon);
  m_frame->color = UIColorHelper::GetRarityColorFightCS(skill.Rarity);
}
