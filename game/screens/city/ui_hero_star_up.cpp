/*
 * Runs the window that raises a hero's star for pieces and a second item. OnAwake fills the left
 * card with the current state and then either previews the next star or, if the table has no
 * further row, turns the window into its final state. The content is built once and not refreshed:
 * after a successful upgrade StarUp closes the window and hands over to the reward screen.
 */
#include "game/screens/city/ui_hero_star_up.h"

#include "engine/base/text.h"
#include "game/meta/data/hero_tables.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/progression/hero_system.h"
#include "game/screens/city/ui_cost.h"
#include "game/screens/city/ui_hero_icon_simple.h"
#include "game/screens/city/ui_hero_info.h"
#include "game/screens/city/ui_hero_star_label.h"
#include "game/screens/city/ui_reward_hero_gun.h"
#include "game/shell/battle_tables.h"
#include "game/shell/dbg.h"
#include "game/shell/g.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_text.h"

using namespace engine;

WINDOW(UIHeroStarUp, "UI/Lobby/UIHeroStarUp")

void UIHeroStarUp::Show(int heroItemId) {
  // A hero without data has no star to raise, so the window stays closed.
  if (HeroSystem::GetHeroData(heroItemId)) G::UIManager->ShowWindow<UIHeroStarUp>(UILayer::view, heroItemId);
}

void UIHeroStarUp::Bind() {
  PopupWindow::Bind();
  m_btnStar = findButton("Bg/Bottom/BtnStar");
  m_pieceCost = bindWidget<UICost>("Bg/Bottom/Currency/A");
  m_itemCost = bindWidget<UICost>("Bg/Bottom/Currency/B");
  m_btnStar->clicks.add([this] { StarUp(); });
  findButton("Bg/BtnInfo")->clicks.add([this] { UIHeroInfo::Show(m_heroItemId); });
}

void UIHeroStarUp::OnAwake(int heroItemId) {
  m_heroItemId = heroItemId;
  const int star = HeroSystem::GetStar(heroItemId);
  const HeroStarUpDeploy* row = HeroStarUpDeploy::GetDeploy(star);
  findText("Bg/Top/Text_Title")->setText(ItemsDeploy::GetDeploy(heroItemId)->GetName());
  findText("Bg/MaxLabel/Title")->setText(G::R("最大等级"));
  findText("Bg/MaxLabel/Left")->setText(row ? toText(row->maxLevel) : "/");
  bindWidget<UIHeroIconSimple>("Bg/Up/Left")->Refresh(heroItemId, star, HeroSystem::GetLevel(heroItemId));
  // The table's end defines the top star: if star 5 has no row for 6 after it, the window shows
  // the final state.
  if (HeroStarUpDeploy::GetDeploy(star + 1)) ShowNextStar(star + 1);
  else ShowTopStar();
}

// The parameter is the star to be reached, not the current one. The rows for it and for the star
// below must both exist, as they are dereferenced unchecked.
void UIHeroStarUp::ShowNextStar(int star) {
  const CharacterDeploy& hero = *ItemsDeploy::GetDeploy(m_heroItemId)->GetHeroDeploy();
  // A row holds the price for leaving its star: going from 2 to 3 is paid by row 2, while the new
  // maximum level comes from row 3.
  const HeroStarUpDeploy& price = *HeroStarUpDeploy::GetDeploy(star - 1);
  bindWidget<UIHeroIconSimple>("Bg/Up/Right")->Refresh(m_heroItemId, star, HeroSystem::GetLevel(m_heroItemId));
  const int maxLevel = HeroStarUpDeploy::GetDeploy(star)->maxLevel;
  findText("Bg/MaxLabel/Right")->setText(toText(maxLevel));
  // The comparison is hidden if the cap doesn't grow: 20 to 30 is shown, 20 to 20 is not.
  findObject("Bg/MaxLabel")->SetActive(maxLevel > price.maxLevel);
  findText("Bg/Title2")->setText(G::R("激活新特性"));
  // Adds a row without removing an earlier one, so this method must run only once per window.
  UIHeroStarLabel::Create(findRect("Bg/Vert"), hero.GetStarSkill(star), star);
  m_pieceCost->Show(hero.debrisItemId, price.costDebrisCount);
  m_itemCost->Show(price.costItemId, price.costItemCount);
  m_btnStar->setText(G::R("升星"));
  findObject("Bg/Bottom/BtnStar/RedPoint")->SetActive(m_pieceCost->CanPay() && m_itemCost->CanPay());
}

void UIHeroStarUp::ShowTopStar() {
  const Node left = findRect("Bg/Up/Left");
  // Only x changes: the left card moves to the middle, as the arrow and the right card disappear.
  left.setAnchoredPosition({0, left.anchoredPosition().y});
  findObject("Bg/Up/Arrow")->SetActive(false);
  findObject("Bg/Up/Right")->SetActive(false);
  findText("Bg/MaxLabel/Right")->setText("/");
  findText("Bg/Title2")->setText("");
  m_pieceCost->Hide();
  m_itemCost->Hide();
  m_btnStar->setText(G::R("已达最高"));
  // The button stays visible as a label for the top star, but takes no taps, so StarUp can't run
  // with the hidden costs.
  m_btnStar->SetEnable(false);
  findObject("Bg/Bottom/BtnStar/RedPoint")->SetActive(false);
}

void UIHeroStarUp::StarUp() {
  // Stops at the first cost that isn't covered, before anything is sent.
  if (!m_pieceCost->CheckEnough() || !m_itemCost->CheckEnough()) return;
  if (const int result = HeroSystem::RpcStarUp(m_heroItemId); result != 1)
    return Dbg::LogError(formatText("HeroSystem.RpcStarUp error, ret:{0}", result));
  close();
  // The star is read again after the call, so the reward screen gets the new one.
  UIRewardHeroGun::Show(m_heroItemId, true, HeroSystem::GetStar(m_heroItemId));
}
