/*
 * Runs the hero page: a list of cards and the details of the selected hero. Card clicks and the
 * base class's Select both lead to SelectHero, which stores the id in m_curItemId. The buttons and
 * the other refresh methods then work on that field. An owned hero gets the buttons for stars and
 * levels, any other hero gets the unlock panel. RefreshIconsReds updates the marks and these
 * buttons without rebuilding the cards.
 */
#include "game/screens/city/ui_hero.h"

#include "engine/base/text.h"
#include "game/meta/data/hero_tables.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/progression/hero_system.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/progression/stage_system.h"
#include "game/screens/city/card_order.h"
#include "game/screens/city/city_modules.h"
#include "game/screens/city/ui_hero_icon.h"
#include "game/screens/city/ui_hero_info.h"
#include "game/screens/city/ui_hero_level_up.h"
#include "game/screens/city/ui_hero_skill_icon.h"
#include "game/screens/city/ui_hero_star_up.h"
#include "game/screens/city/ui_hero_values.h"
#include "game/screens/city/ui_unlock_info.h"
#include "game/shell/battle_tables.h"
#include "game/ui/formats/ui_color_helper.h"
#include "game/ui/formats/ui_helper.h"
#include "game/ui/model/ui_image.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/widgets/ui_floating_tips.h"

#include <algorithm>

using namespace engine;

WINDOW(UIHero, "UI/Lobby/Maincity/UIHero")
CITY_PAGE(Hero, UIHero)

namespace {

// Either kind of upgrade is enough for the mark on a card and for the page's red dot. The two
// upgrade buttons have separate dots that tell the kinds apart.
bool canUpgrade(int heroItemId) {
  return HeroSystem::CheckCanLevelUp(heroItemId) || HeroSystem::CheckCanStarUp(heroItemId);
}

} // namespace

void UIHero::Bind() {
  m_heroList = findObject("HeroList/Viewport/Content");
  m_btnStarUp = findButton("Top/BtnStarUp");
  m_btnLevelUp = findButton("Top/BtnLevelUp");
  m_values = bindWidget<UIHeroValues>("Top");
  m_unlockInfo = bindWidget<UIUnlockInfo>("Top");
  m_btnStarUp->clicks.add([this] { UIHeroStarUp::Show(m_curItemId); });
  m_btnLevelUp->clicks.add([this] { UIHeroLevelUp::Show(m_curItemId); });
  findButton("Top/BtnInfo")->clicks.add([this] { UIHeroInfo::Show(m_curItemId); });
  findButton("Top/BtnPurchase")->clicks.add([this] { OnClickPurchase(); });
  findButton("Top/Atk")->clicks.add([this] { ShowAttackDetails(); });
}

UIHero::UIHero() : UICardPage(EItemCategory::Hero) {}

void UIHero::OnAwake() {
  RefreshList();
  ListenToUpgrades({GameEvent::HeroLevelUp, GameEvent::HeroStarUp});
}

bool UIHero::NeedRedTip() {
  return std::ranges::any_of(HeroSystem::GetAllActiveHeroes(),
                             [](const auto& hero) { return canUpgrade(hero->itemId); });
}

int UIHero::SelectedForMissions() const {
  // The hero set for the current difficulty counts only if the player owns it. Otherwise the
  // result is 0, which stands for no hero.
  const int hero = StageSystem::GetCurrHero(StageSystem::GetCurDifficult());
  return HeroSystem::GetHeroData(hero) ? hero : 0;
}
Task<RpcResult> UIHero::Purchase(int itemId) { return HeroSystem::RpcPurchaseHero(itemId); }

// ---- the list

void UIHero::RefreshList() {
  m_cards = sortedCards(EItemCategory::Hero);
  m_list.Fill(m_heroList, m_cards, [this](const ItemsDeploy* hero) {
    const auto icon = UIHeroIcon::Create(
        m_heroList->node, hero->id, [this](int id) { SelectHero(id); }, UIHeroIcon::Debris);
    // A card that wasn't created is handed on as null before the calls below would dereference it.
    if (!icon) return icon;
    icon->SetSelected(hero->id == m_curItemId);
    icon->SetRed(canUpgrade(hero->id));
    return icon;
  });
}

void UIHero::RefreshIconsReds() {
  for (const auto& icon : m_list.Entries<UIHeroIcon>()) icon->SetRed(canUpgrade(icon->ItemId));
  // Until a hero has been selected there is no id to ask HeroSystem about, so the buttons are left
  // alone.
  if (m_curItemId > 0) RefreshUpgradeButtons();
}

// ---- the selected hero

void UIHero::SelectHero(int heroItemId, bool bForce) {
  const ItemsDeploy* item = ItemsDeploy::GetDeploy(heroItemId);
  const CharacterDeploy* row = item ? item->GetHeroDeploy() : nullptr;
  // Items without a hero row are ignored. Choosing the hero that is already shown does nothing
  // either, unless `bForce` asks for a redraw, which is needed when the hero's own data has
  // changed.
  if (!row || (heroItemId == m_curItemId && !bForce)) return;
  // Has to be set before the refresh calls below, because RefreshUpgradeButtons and
  // RefreshSkillIcons take the hero from this field and not from a parameter.
  m_curItemId = heroItemId;
  for (const auto& icon : m_list.Entries<UIHeroIcon>()) icon->SetSelected(icon->ItemId == heroItemId);
  findText("Top/HeroName")->setText(item->GetName());
  m_values->Refresh(heroItemId);

  const bool owned = HeroSystem::GetHeroData(heroItemId) != nullptr;
  m_btnStarUp->SetActive(owned);
  m_btnLevelUp->SetActive(owned);
  // The upgrade buttons are hidden for a hero that isn't owned, so their texts and dots are
  // refreshed only in the first branch.
  if (owned) {
    m_unlockInfo->Hide();
    RefreshUpgradeButtons();
  } else {
    m_unlockInfo->Show({.productId = row->productId,
                        .unlockHint = UIHelper::GetGunHeroUnlockDesc(heroItemId, true).text,
                        .bonus = HeroSystem::GetUnlockAttrStr(heroItemId)});
  }
  RefreshSkillIcons();
}

// The level button stays enabled if the hero only lacks stars for the next level, because the window that it opens
// explains this to the player.
void UIHero::RefreshUpgradeButtons() {
  const bool isMaxStar = HeroSystem::IsMaxStar(m_curItemId), isMaxLevel = HeroSystem::IsFullLevel(m_curItemId);
  m_btnStarUp->setText(isMaxStar ? G::R("已达最高") : G::R("升星"));
  m_btnStarUp->SetEnable(!isMaxStar);
  m_btnLevelUp->setText(isMaxLevel ? G::R("已达最高") : G::R("升级"));
  m_btnLevelUp->SetEnable(!isMaxLevel);
  // The dots are stricter than the buttons: a button is enabled for any hero below the maximum,
  // but its dot also needs the upgrade to be possible right now.
  findObject("Top/BtnStarUp/RedPoint")->SetActive(HeroSystem::CheckCanStarUp(m_curItemId));
  findObject("Top/BtnLevelUp/RedPoint")->SetActive(HeroSystem::CheckCanLevelUp(m_curItemId));
}

void UIHero::ShowAttackDetails() const {
  const HeroSystem::Attack attack = HeroSystem::GetHeroAtk(m_curItemId);
  const struct {
    float value;
    const char* text;
  } parts[] = {{attack.levelUp, "英雄等级{0}"}, {attack.unlock, "英雄解锁{0}"}, {attack.words, "英雄词条{0}"}};
  std::string text;
  // Parts that add nothing are skipped. With 0.1 from levels, 0 from unlocking and 0.05 from
  // words, the text has two lines, and the line break goes only before the second. If all parts
  // are 0, the text stays empty and no bubble opens.
  for (const auto& [value, id] : parts)
    if (value > 0)
      text += (text.empty() ? "" : "\n") +
              formatText(G::R(id), UIColorHelper::AddGreenLabel(UIHelper::toPercent(value, true)));
  if (!text.empty()) UIFloatingTips::Show(text);
}

void UIHero::RefreshSkillIcons() {
  // The rows aren't tested for null, because SelectHero is the only caller and has already
  // returned for ids without them. Any new caller must make sure that a valid hero is selected.
  const CharacterDeploy* row = ItemsDeploy::GetDeploy(m_curItemId)->GetHeroDeploy();
  const HeroSkillDeploy* mainSkill = HeroSkillDeploy::GetDeploy(row->star1);
  findObject("Top/Skill")->SetActive(mainSkill != nullptr);
  if (mainSkill) {
    findImage("Top/Skill/UIHeroSkillIcon/Bg/SkillIcon")->SetSprite(mainSkill->Icon);
    findText("Top/Skill/Name")->setText(G::R(mainSkill->Name));
    // `set` replaces the handler left by the hero shown before. With `add`, one more would pile up
    // on each selection, and a click would open the details of earlier heroes too.
    findButton("Top/Skill/UIHeroSkillIcon/Bg")->clicks.set([mainSkill] { UIHeroSkillIcon::ShowDetails(*mainSkill); });
  }
  // The icons of the previous hero are closed before the list lets go of them, so that they don't
  // stay in the grid beside the new ones.
  for (const auto& icon : m_skillIcons) icon->close();
  m_skillIcons.clear();
  const auto hero = HeroSystem::GetHeroData(m_curItemId);
  // These two skills open at 3 and 5 stars, and the last argument says whether a skill is still
  // locked. For a hero with 4 stars, the first is open and the second is locked, since 4 < 5. For
  // a hero that isn't owned, both are locked.
  for (const int star : {3, 5})
    m_skillIcons.push_back(
        UIHeroSkillIcon::Create(findRect("Top/Skill2/Grid"), row->GetStarSkill(star), star, !hero || hero->ra < star));
}
