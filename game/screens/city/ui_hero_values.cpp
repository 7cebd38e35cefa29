/*
 * Shows a hero's figure, hearts, speed and pickup range, and for an owned hero also star and
 * attack. Refresh may be called repeatedly, for example to switch heroes: it replaces the figure
 * and the hearts and overwrites the texts. Bind must have run before, since it finds the slots
 * that Refresh fills.
 */
#include "game/screens/city/ui_hero_values.h"

#include "engine/scene/tween.h"
#include "game/meta/progression/hero_system.h"
#include "game/meta/progression/ui_attr_helper.h"
#include "game/screens/city/ui_heart.h"
#include "game/shell/g.h"
#include "game/ui/formats/ui_helper.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/motion/tween_helper.h"
#include "game/ui/widgets/ui_star.h"

using namespace engine;

namespace {
constexpr float kSlideOffset = 3; // distance of the slide-in animation, in local units of the slot
}

void UIHeroValues::Bind() {
  m_modelSlot = findRect("modelSlot");
  m_hearts = findRect("Hp/Hearts");
  m_atk = findObject("Atk");
  m_star = findUIStar("Star");
}

void UIHeroValues::Refresh(int heroItemId) {
  ShowModel(heroItemId);
  const HeroAttr attr = UIAttrHelper::GetHeroAttr(heroItemId);
  findText("Hp/Name")->setText(G::R("生命值:"));
  // The hearts of the previous hero have to go first, or the new ones would be added to them.
  for (const auto& heart : m_heartIcons) heart->close();
  m_heartIcons.clear();
  // One icon per point: an Hp of 3 gives three hearts, 0 gives none.
  for (int i = 0; i < attr.Hp; ++i) m_heartIcons.push_back(UIHeart::Create(m_hearts));
  findText("MoveSpeed/Name")->setText(G::R("移动速度:"));
  findSlider("MoveSpeed/Slider")->set(attr.MoveSpeed);
  findText("MoveSpeed/Value")->setText(UIAttrHelper::GetSpeedDesc(attr.MoveSpeed));
  findText("ViewRange/Name")->setText(G::R("拾取范围"));
  findText("ViewRange/Value")->setText(UIHelper::formatFloat(attr.PickRange));

  const auto hero = HeroSystem::GetHeroData(heroItemId);
  // Set in both directions, because the hero shown before may have been owned when this one isn't,
  // or the reverse.
  m_star->SetActive(hero != nullptr);
  m_atk->SetActive(hero != nullptr);
  if (!hero) return;
  m_star->SetStar(hero->ra);
  findText("Atk/Name")->setText(G::R("攻击"));
  findText("Atk/Desc")->setText(UIHelper::toPercent(HeroSystem::GetHeroAtk(heroItemId).value, true));
}

void UIHeroValues::ShowModel(int heroItemId) {
  // Ends the slide of the old figure before its node is destroyed, so that no tween goes on moving
  // it.
  killBelow(m_model);
  m_model.destroy();
  m_model = UIHelper::CreateHeroModel(heroItemId, m_modelSlot);
  if (!m_model) return;
  // The position given by CreateHeroModel is the target. With x = 0 the figure starts at 3 and
  // slides back to 0 in 0.2 seconds, going slightly past it because of the Back curve.
  const float x = m_model.anchoredPosition().x;
  m_model.setAnchoredPosition({x + kSlideOffset, m_model.anchoredPosition().y});
  TweenHelper::DoAnchorPosX(m_model, x, 0.2f, {.ease = {Curve::Back, Side::Out}});
}
