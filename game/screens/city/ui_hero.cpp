#include "game/screens/city/ui_hero.h"

#include "engine/base/text.h"
#include "game/meta/data/hero_tables.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/progression/hero_system.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/progression/stage_system.h"
#include "game/meta/shop/purchase_system.h"
#include "game/screens/city/card_order.h"
#include "game/screens/city/city_modules.h"
#include "game/screens/city/ui_hero_icon.h"
#include "game/screens/city/ui_hero_info.h"
#include "game/screens/city/ui_hero_level_up.h"
#include "game/screens/city/ui_hero_skill_icon.h"
#include "game/screens/city/ui_hero_star_up.h"
#include "game/screens/city/ui_hero_values.h"
#include "game/screens/city/ui_way_to_own.h"
#include "game/shell/battle_tables.h"
#include "game/shell/busy.h"
#include "game/ui/formats/ui_color_helper.h"
#include "game/ui/formats/ui_helper.h"
#include "game/ui/model/ui_image.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/widgets/ui_floating_tips.h"
#include "game/ui/widgets/ui_reward_panel.h"

#include <algorithm>

using namespace engine;

WINDOW(UIHero, "UI/Lobby/Maincity/UIHero")
CITY_PAGE(Hero, UIHero)

namespace {

bool canGrow(int heroItemId) {
  return HeroSystem::CheckCanLevelUp(heroItemId) || HeroSystem::CheckCanStarUp(heroItemId);
}

} // namespace

void UIHero::Bind() {
  m_heroList = findObject("HeroList/Viewport/Content");
  m_btnStarUp = findButton("Top/BtnStarUp");
  m_btnLevelUp = findButton("Top/BtnLevelUp");
  m_values = bindWidget<UIHeroValues>("Top");
  m_wayToOwn = bindWidget<UIWayToOwn>("Top");
  m_btnStarUp->clicks.add([this] { UIHeroStarUp::Show(m_curSelectItemId); });
  m_btnLevelUp->clicks.add([this] { UIHeroLevelUp::Show(m_curSelectItemId); });
  findButton("Top/BtnInfo")->clicks.add([this] { UIHeroInfo::Show(m_curSelectItemId); });
  findButton("Top/BtnPurchase")->clicks.add([this] { OnClickPurchase(); });
  findButton("Top/Atk")->clicks.add([this] { TellAttack(); });
}

void UIHero::OnAwake() {
  RefreshHeroList();
  GameEventCenter::Add(GameEvent::OnItemChange, this, &UIHero::OnItemChange);
  GameEventCenter::Add(GameEvent::HeroLevelUp, this, &UIHero::OnHeroGrown);
  GameEventCenter::Add(GameEvent::HeroStarUp, this, &UIHero::OnHeroGrown);
}

bool UIHero::NeedRedTip() {
  return std::ranges::any_of(HeroSystem::GetAllActiveHeroes(), [](const auto& hero) { return canGrow(hero->itemId); });
}

// Whoever goes out tonight is in the light first.
void UIHero::onSwitch(bool isOn, const std::any&) {
  if (!isOn || m_heroes.empty()) return;
  const int current = StageSystem::GetCurrHero(StageSystem::GetCurDifficult());
  SelectHero(HeroSystem::GetHeroData(current) ? current : m_heroes.front()->id, true);
  RefreshIconsReds();
}

// ---- the list

void UIHero::RefreshHeroList() {
  m_heroes = ownedFirst(EItemCategory::Hero);
  m_list.Fill(m_heroList, m_heroes, [this](const ItemsDeploy* hero) {
    const auto icon = UIHeroIcon::Create(
        m_heroList->node, hero->id, [this](int id) { SelectHero(id); }, UIHeroIcon::Debris);
    if (!icon) return icon;
    icon->SetSelected(hero->id == m_curSelectItemId);
    icon->SetRed(canGrow(hero->id));
    return icon;
  });
}

void UIHero::RefreshIconsReds() {
  for (const auto& icon : m_list.Entries<UIHeroIcon>()) icon->SetRed(canGrow(icon->ItemId));
  if (m_curSelectItemId > 0) RefreshUpgrades();
}

void UIHero::OnUpdate(float deltaTime) {
  UIMainCityTab::OnUpdate(deltaTime);
  if (std::exchange(m_asksReds, false)) RefreshIconsReds();
}

void UIHero::OnItemChange(const ItemChangeData& data) {
  const ItemsDeploy* item = ItemsDeploy::GetDeploy(data.item->itemId);
  if (item && item->category == EItemCategory::Hero) RefreshHeroList();
  m_asksReds = true;
}

void UIHero::OnHeroGrown(int heroItemId) {
  if (heroItemId == m_curSelectItemId) SelectHero(heroItemId, true);
  m_asksReds = true;
}

// ---- the one in the light

void UIHero::SelectHero(int heroItemId, bool bForce) {
  const ItemsDeploy* item = ItemsDeploy::GetDeploy(heroItemId);
  const CharacterDeploy* row = item ? item->GetHeroDeploy() : nullptr;
  if (!row || (heroItemId == m_curSelectItemId && !bForce)) return;
  m_curSelectItemId = heroItemId;
  for (const auto& icon : m_list.Entries<UIHeroIcon>()) icon->SetSelected(icon->ItemId == heroItemId);
  findText("Top/HeroName")->setText(item->GetName());
  m_values->Refresh(heroItemId);

  const bool owned = HeroSystem::GetHeroData(heroItemId) != nullptr;
  m_btnStarUp->SetActive(owned);
  m_btnLevelUp->SetActive(owned);
  if (owned) {
    m_wayToOwn->Hide();
    RefreshUpgrades();
  } else {
    m_wayToOwn->Show({.productId = row->productId,
                      .where = UIHelper::GetGunHeroUnlockDesc(heroItemId, true).text,
                      .brings = HeroSystem::GetUnlockAttrStr(heroItemId)});
  }
  RefreshSkillIcons();
}

// At the limit of his stars the window tells the player what to do: the button stays.
void UIHero::RefreshUpgrades() {
  const bool topStar = HeroSystem::IsMaxStar(m_curSelectItemId), topLevel = HeroSystem::IsFullLevel(m_curSelectItemId);
  m_btnStarUp->setText(topStar ? G::R("已达最高") : G::R("升星"));
  m_btnStarUp->SetEnable(!topStar);
  m_btnLevelUp->setText(topLevel ? G::R("已达最高") : G::R("升级"));
  m_btnLevelUp->SetEnable(!topLevel);
  findObject("Top/BtnStarUp/RedPoint")->SetActive(HeroSystem::CheckCanStarUp(m_curSelectItemId));
  findObject("Top/BtnLevelUp/RedPoint")->SetActive(HeroSystem::CheckCanLevelUp(m_curSelectItemId));
}

void UIHero::TellAttack() const {
  const HeroSystem::Attack attack = HeroSystem::GetHeroAtk(m_curSelectItemId);
  const struct {
    float value;
    const char* text;
  } parts[] = {{attack.levelUp, "英雄等级{0}"}, {attack.unlock, "英雄解锁{0}"}, {attack.words, "英雄词条{0}"}};
  std::string text;
  for (const auto& [value, id] : parts)
    if (value > 0)
      text += (text.empty() ? "" : "\n") +
              compose(G::R(id), UIColorHelper::AddGreenLabel(UIHelper::toPercent(value, true)));
  if (!text.empty()) UIFloatingTips::Show(text);
}

void UIHero::RefreshSkillIcons() {
  const CharacterDeploy* row = ItemsDeploy::GetDeploy(m_curSelectItemId)->GetHeroDeploy();
  const HeroSkillDeploy* main = HeroSkillDeploy::GetDeploy(row->star1);
  findObject("Top/Skill")->SetActive(main != nullptr);
  if (main) {
    findImage("Top/Skill/UIHeroSkillIcon/Bg/SkillIcon")->SetSprite(main->Icon);
    findText("Top/Skill/Name")->setText(G::R(main->Name));
    findButton("Top/Skill/UIHeroSkillIcon/Bg")->clicks.set([main] { UIHeroSkillIcon::TellMore(*main); });
  }
  for (const auto& icon : m_skillIcons) icon->close();
  m_skillIcons.clear();
  const auto hero = HeroSystem::GetHeroData(m_curSelectItemId);
  for (const int star : {3, 5})
    m_skillIcons.push_back(
        UIHeroSkillIcon::Create(findRect("Top/Skill2/Grid"), row->GetStarSkill(star), star, !hero || hero->ra < star));
}

Task<> UIHero::OnClickPurchase() {
  const Busy busy(m_busy);
  if (!busy) co_return;
  const RpcResult result = co_await HeroSystem::RpcPurchaseHero(m_curSelectItemId);
  if (result.Ret != 1) co_return PurchaseSystem::LogFailure("HeroSystem.RpcPurchaseHero", result.Ret);
  co_await UIRewardPanel::Show(result.Rewards);
  if (!disposed) SelectHero(m_curSelectItemId, true);
}
