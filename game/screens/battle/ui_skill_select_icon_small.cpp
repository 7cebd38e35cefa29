/*
 * Draws a small skill icon whose marks depend on where it is shown. OnAwake derives them from the
 * style and the skill's state, and Select later moves the highlight. A click opens the tips for
 * the skill.
 */
#include "game/screens/battle/ui_skill_select_icon_small.h"

#include "game/screens/battle/ui_floating_skill_tips.h"
#include "game/shell/battle_tables.h"
#include "game/shell/g.h"
#include "game/ui/formats/ui_color_helper.h"
#include "game/ui/model/ui_image.h"
#include "game/ui/model/ui_manager.h"

WINDOW(UISkillSelectIconSmall, "UI/Battle/UISkillSelectIconSmall")

std::shared_ptr<UISkillSelectIconSmall> UISkillSelectIconSmall::Create(Node parent, int skillId, bool learned,
                                                                       bool excluded, ESkillTreeStyle style) {
  return G::UIManager->ShowWidget<UISkillSelectIconSmall>(parent, skillId, learned, excluded, style);
}

void UISkillSelectIconSmall::Bind() {
  m_frame = findImage("");
  m_image = findImage("Image");
  m_select = findObject("Select");
  m_learnedMark = findObject("Learned");
  m_excludedMark = findObject("Ban");
  m_mask = findObject("Mask");
}

void UISkillSelectIconSmall::OnAwake(int skillId, bool learned, bool excluded, ESkillTreeStyle style) {
  m_style = style;
  // In the lobby and the library, there is no current battle to compare with, so the excluded mark
  // and the mask stay off.
  const bool inFight = style != ESkillTreeStyle::Lobby && style != ESkillTreeStyle::Library;
  const bool isSkillOffer = style == ESkillTreeStyle::Select;
  m_excludedMark->SetActive(inFight && excluded);
  // In a skill offer, every icon starts masked, even a learned one, which also gets the learned
  // mark. In the other battle styles, only skills not yet learned are masked.
  m_mask->SetActive(inFight && (isSkillOffer || !learned));
  m_learnedMark->SetActive(isSkillOffer && learned);
  m_select->SetActive(style == ESkillTreeStyle::FullMode && learned);

  findButton("")->clicks.set([skillId] { UIFloatingSkillTips::Show(skillId); });
  // Without a table row, sprite and colour keep their present values, but the marks are set all
  // the same.
  if (const SkillSelectDeploy* skill = SkillSelectDeploy::GetDeploy(skillId)) {
    m_image->SetSprite(skill->icon);
    m_frame->color = UIColorHelper::GetRarityColorFightCS(skill->Rarity);
  }
}

void UISkillSelectIconSmall::Select(bool selected) {
  if (m_style == ESkillTreeStyle::FullMode) return; // the whole series is offered, so no single skill is highlighted
  // Selecting uncovers the icon. Deselecting removes just the highlight and leaves the mask as it
  // is.
  if (selected) m_mask->SetActive(false);
  m_select->SetActive(selected);
}
