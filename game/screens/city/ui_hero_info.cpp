/*
 * Opens a window over the lobby that combines a hero's values with one row per star skill. Show
 * filters out items that are not heroes, and OnAwake then builds everything once.
 */
#include "game/screens/city/ui_hero_info.h"

#include "game/meta/data/items_tables.h"
#include "game/meta/progression/hero_system.h"
#include "game/screens/city/ui_hero_star_label.h"
#include "game/screens/city/ui_hero_values.h"
#include "game/shell/battle_tables.h"
#include "game/shell/g.h"
#include "game/shell/hook.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_screens.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/widgets/ui_rarity_bg.h"

#include <numeric>

WINDOW(UIHeroInfo, "UI/Lobby/UIHeroInfo")

HOOK(UIScreens::HeroInfo, UIHeroInfo::Show)

void UIHeroInfo::Show(int heroItemId) {
  // This check lets OnAwake dereference both the item and its hero row without testing them.
  const ItemsDeploy* item = ItemsDeploy::GetDeploy(heroItemId);
  if (item && item->GetHeroDeploy()) G::UIManager->ShowWindow<UIHeroInfo>(UILayer::tips, heroItemId);
}

void UIHeroInfo::OnAwake(int heroItemId) {
  const ItemsDeploy& item = *ItemsDeploy::GetDeploy(heroItemId);
  findText("Bg/Top/TopAttr/Title")->setText(item.GetName());
  findText("Bg/Top/Desc/Desc")->setText(item.GetDesc());
  bindWidget<UIHeroValues>("Bg/Top")->Refresh(heroItemId);
  const auto hero = HeroSystem::GetHeroData(heroItemId);
  // A hero without data counts as star 0, which locks all rows, while the frame falls back to
  // rarity 1.
  const int reachedStar = hero ? hero->ra : 0;
  findRarityBg("Bg/Rarity")->SetRarity(hero ? hero->ra : 1);

  const Ref<UIElement> column = findObject("Bg/Vert");
  const std::vector<int> skills = item.GetHeroDeploy()->GetStarSkills();
  std::vector<int> stars(skills.size());
  std::iota(stars.begin(), stars.end(), 1);
  // Stars count from 1 but the skills from 0: star 3 shows skills[2], locked if the hero has
  // reached only star 2.
  m_list.Fill(column, stars, [=](int star) {
    return UIHeroStarLabel::Create(column->node, skills[static_cast<std::size_t>(star - 1)], star, reachedStar < star);
  });
}
