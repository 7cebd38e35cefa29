/*
 * Builds a row from the skill's description and a nested UIHeroSkillIcon, which gets the same star
 * and lock state. Without a click handler, the icon shows its own details on a tap.
 */
#include "game/screens/city/ui_hero_star_label.h"

#include "game/meta/data/hero_tables.h"
#include "game/screens/city/ui_hero_skill_icon.h"
#include "game/shell/g.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_text.h"

WINDOW(UIHeroStarLabel, "UI/Comps/UIHeroStarLabel")

std::shared_ptr<UIHeroStarLabel> UIHeroStarLabel::Create(Node parent, int heroSkillId, int star, bool locked) {
  return G::UIManager->ShowWidget<UIHeroStarLabel>(parent, heroSkillId, star, locked);
}

void UIHeroStarLabel::Bind() {
  m_skillSlot = findRect("SkillSlot");
  m_desc = findText("Desc");
}

void UIHeroStarLabel::OnAwake(int heroSkillId, int star, bool locked) {
  if (const HeroSkillDeploy* skill = HeroSkillDeploy::GetDeploy(heroSkillId)) m_desc->setText(skill->GetDesc());
  // Gray is set but never taken back, so a row that gets unlocked has to be created anew.
  if (locked) m_desc->color = {0.7f, 0.7f, 0.7f, 1};
  UIHeroSkillIcon::Create(m_skillSlot, heroSkillId, star, locked);
}
