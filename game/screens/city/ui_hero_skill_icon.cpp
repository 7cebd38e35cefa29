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

std::shared_ptr<UIHeroSkillIcon> UIHeroSkillIcon::Create(Node parent, int heroSkillId, int rarity, bool bLock,
                                                         Handler<int> onClick) {
  return G::UIManager->ShowWidget<UIHeroSkillIcon>(parent, heroSkillId, rarity, bLock, onClick);
}

void UIHeroSkillIcon::Bind() {
  m_border = findImage("Border");
  m_star = findUIStar("Star");
  m_bg = findImage("Bg");
  m_btn = findButton("Bg");
  m_icon = findImage("Bg/SkillIcon");
  m_lock = findObject("Lock");
}

void UIHeroSkillIcon::OnAwake(int heroSkillId, int rarity, bool bLock, const Handler<int>& onClick) {
  Refresh(heroSkillId, rarity, bLock);
  m_btn->clicks.set([this, onClick] {
    if (onClick) return onClick(m_heroSkillId);
    if (const HeroSkillDeploy* skill = HeroSkillDeploy::GetDeploy(m_heroSkillId)) ShowDetails(*skill);
  });
}

void UIHeroSkillIcon::Refresh(int heroSkillId, int rarity, bool isLock) {
  m_heroSkillId = heroSkillId;
  m_star->SetStar(rarity);
  m_border->color = m_bg->color = UIColorHelper::GetRarityColorCS(rarity);
  m_lock->SetActive(isLock);
  if (const HeroSkillDeploy* skill = HeroSkillDeploy::GetDeploy(heroSkillId)) m_icon->SetSprite(skill->Icon);
}

void UIHeroSkillIcon::ShowDetails(const HeroSkillDeploy& skill) {
  UIFloatingTips::Show(UIColorHelper::AddYellowLabel(G::R(skill.Name)) + "\n\n" + skill.GetDesc());
}
