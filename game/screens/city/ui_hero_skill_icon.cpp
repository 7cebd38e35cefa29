/*
 * Shows a skill as an icon in the color of its star, with a lock if needed. OnAwake fills the icon
 * through Refresh and installs the tap handler; Refresh can be called again to show another skill
 * on the same icon.
 */
#include "game/screens/city/ui_hero_skill_icon.h"

#include "game/meta/data/hero_tables.h"
#include "game/shell/g.h"
#include "game/ui/formats/ui_color_helper.h"
#include "game/ui/model/ui_image.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/widgets/ui_floating_tips.h"
#include "game/ui/widgets/ui_star.h"

using namespace engine;

WINDOW(UIHeroSkillIcon, "UI/Comps/UIHeroSkillIcon")

std::shared_ptr<UIHeroSkillIcon> UIHeroSkillIcon::Create(Node parent, int heroSkillId, int star, bool locked,
                                                         Handler<int> onClick) {
  return G::UIManager->ShowWidget<UIHeroSkillIcon>(parent, heroSkillId, star, locked, onClick);
}

void UIHeroSkillIcon::Bind() {
  m_border = findImage("Border");
  m_star = findUIStar("Star");
  m_bg = findImage("Bg");
  // The same node as m_bg: the background is also the tap area.
  m_btn = findButton("Bg");
  m_icon = findImage("Bg/SkillIcon");
  m_lock = findObject("Lock");
}

void UIHeroSkillIcon::OnAwake(int heroSkillId, int star, bool locked, const Handler<int>& onClick) {
  Refresh(heroSkillId, star, locked);
  // The id is read from the member at the time of the tap, so the handler stays right after a
  // Refresh. A handler from the caller replaces the description popup.
  m_btn->clicks.set([this, onClick] {
    if (onClick) return onClick(m_heroSkillId);
    if (const HeroSkillDeploy* skill = HeroSkillDeploy::GetDeploy(m_heroSkillId)) ShowDetails(*skill);
  });
}

void UIHeroSkillIcon::Refresh(int heroSkillId, int star, bool locked) {
  m_heroSkillId = heroSkillId;
  m_star->SetStar(star);
  m_border->color = m_bg->color = UIColorHelper::GetRarityColorCS(star);
  m_lock->SetActive(locked);
  // An id without a table row leaves the previous sprite in place.
  if (const HeroSkillDeploy* skill = HeroSkillDeploy::GetDeploy(heroSkillId)) m_icon->SetSprite(skill->Icon);
}

void UIHeroSkillIcon::ShowDetails(const HeroSkillDeploy& skill) {
  UIFloatingTips::Show(UIColorHelper::AddYellowLabel(G::R(skill.Name)) + "\n\n" + skill.GetDesc());
}
