/*
 * Draws one hero card, with extras chosen by flags: the pieces for the next star, the hero's
 * fatigue, or the state in a saved endless run. Create leads to OnAwake, which registers the
 * events, stores the flags and calls Refresh. Refresh draws the basics, then leaves the name line
 * to RefreshName and the piece bar to RefreshDebris, which both follow the flags. Events about
 * this hero run Refresh again, while a change in the number of pieces updates just the bar.
 */
#include "game/screens/city/ui_hero_icon.h"

#include "engine/base/text.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/progression/challenge_system.h"
#include "game/meta/progression/endless_system.h"
#include "game/meta/progression/hero_system.h"
#include "game/meta/progression/items_system.h"
#include "game/scenes/scene_fight.h"
#include "game/shell/battle_tables.h"
#include "game/shell/g.h"
#include "game/ui/formats/ui_color_helper.h"
#include "game/ui/formats/ui_helper.h"
#include "game/ui/model/ui_image.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_screens.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/widgets/ui_rarity_bg.h"
#include "game/ui/widgets/ui_star.h"

#include <algorithm>

using namespace engine;

WINDOW(UIHeroIcon, "UI/Comps/UIHeroIcon")

namespace {

constexpr vec4 kLocked{0.46f, 0.46f, 0.46f, 1}, kOwned{0, 0.98f, 0.44f, 1}; // colours of the pieces' progress bar
constexpr float kVeryTired = 0.8f, kTired = 0.4f; // fatigue above which the text is red or orange
constexpr float kNameYWithoutPieces = 26;         // y of the name on cards without pieces

} // namespace

std::shared_ptr<UIHeroIcon> UIHeroIcon::Create(Node parent, int heroItemId, Handler<int> onClick, int flags) {
  return G::UIManager->ShowWidget<UIHeroIcon>(parent, heroItemId, onClick, flags);
}

void UIHeroIcon::Bind() {
  m_btn = findButton("");
  m_rarity = findRarityBg("RarityFrame_Hero");
  m_star = findUIStar("UIStar");
  m_txtName = findText("TxtName");
  m_txtLevel = findText("LevelBg/Txt");
  m_select = findObject("Select");
  m_upArrow = findObject("UpArrow");
  m_levelBg = findObject("LevelBg");
  m_lock = findObject("Lock");
  m_pieceBar = findObject("Debris");
  m_purchaseMark = findObject("PurchaseMark");
  m_endless = findObject("Endless");
  m_modelSlot = findRect("modelSlot");
  m_btn->clicks.add([this] { m_onClick(ItemId); });
}

void UIHeroIcon::OnAwake() {
  SetSelected(false);
  SetRed(false);
  GameEventCenter::Add(GameEvent::HeroStarUp, this, &UIHeroIcon::OnUpgraded);
  GameEventCenter::Add(GameEvent::HeroLevelUp, this, &UIHeroIcon::OnUpgraded);
  GameEventCenter::Add(GameEvent::OnItemChange, this, &UIHeroIcon::OnItemChange);
}
void UIHeroIcon::OnAwake(int heroItemId, const Handler<int>& onClick, int flags) {
  OnAwake();
  // Has to be stored before Refresh, because RefreshName and RefreshDebris choose by the flags
  // what to show.
  m_flags = flags;
  m_onClick = onClick;
  if (!(flags & Debris))
    m_txtName->node.setAnchoredPosition({m_txtName->node.anchoredPosition().x, kNameYWithoutPieces});
  Refresh(heroItemId);
}

void UIHeroIcon::SetClick(Handler<int> onClick) {
  m_onClick = std::move(onClick);
  m_btn->SetClickScale(static_cast<bool>(m_onClick));
}

void UIHeroIcon::Refresh(int heroItemId) {
  // Compared before ItemId is overwritten. Afterwards the two ids would be equal every time, and
  // the model would never be created.
  const bool heroChanged = ItemId != heroItemId;
  ItemId = heroItemId;
  const auto hero = ItemsSystem::GetItem(heroItemId);
  Unlock = hero != nullptr;
  // Remembered for OnItemChange, which uses it to recognise a change in the number of this hero's
  // pieces.
  m_pieceItemId = HeroSystem::GetDebrisItemId(heroItemId);
  m_levelBg->SetActive(Unlock);
  m_star->SetActive(Unlock);
  m_lock->SetActive(!Unlock);
  m_rarity->SetRarity(hero ? hero->ra : 1);
  // Stars and level are set only for an owned hero. For a locked one their widgets have just been
  // hidden, so old values in them don't show.
  if (hero) {
    m_star->SetStar(hero->ra);
    m_txtLevel->setText(toText(hero->lv));
  }
  const ItemsDeploy* item = ItemsDeploy::GetDeploy(heroItemId);
  const CharacterDeploy* row = item ? item->GetHeroDeploy() : nullptr;
  m_purchaseMark->SetActive(!Unlock && row && !row->productId.empty());
  RefreshName();
  RefreshDebris();
  // Upgrades and item changes refresh the same hero again and again, so its model is kept. It is
  // replaced only when the card gets a different hero.
  if (!heroChanged) return;
  m_model.destroy();
  m_model = UIHelper::CreateHeroModel(heroItemId, m_modelSlot);
}

void UIHeroIcon::RefreshName() {
  // The endless run comes before fatigue: a hero who is in the run shows the run's panel and no
  // name line, even if the Weak flag is set too. Without the Endless flag, `&&` skips
  // RefreshEndless.
  const bool inEndlessRun = (m_flags & Endless) && RefreshEndless();
  m_endless->SetActive(inEndlessRun);
  if (inEndlessRun) return m_txtName->setText("");
  if (m_flags & Weak) {
    const float weak = ChallengeSystem::GetHeroWeakness(ItemId);
    // Both comparisons are strict: a fatigue of 0.9 is red, 0.5 is orange, and exactly 0.4 is
    // still white.
    m_txtName->color = weak > kVeryTired ? UIColorHelper::RedCs
                       : weak > kTired   ? UIColorHelper::OrangeCs
                                         : UIColorHelper::WhiteCs;
    return m_txtName->setText(formatText(G::R("疲劳度:{0}"), UIHelper::toPercent(weak)));
  }
  const ItemsDeploy* item = ItemsDeploy::GetDeploy(ItemId);
  m_txtName->setText(item ? item->GetName() : "");
}

// Shows level and gun from the saved endless run. Returns false if the hero isn't in it.
bool UIHeroIcon::RefreshEndless() {
  const ItemsDeploy* item = ItemsDeploy::GetDeploy(ItemId);
  const FightStruct* fight = EndlessSystem::GetData().mid.get();
  if (!item || !fight) return false;
  // The run identifies heroes by their table id, while the card holds an item id, so the match
  // goes through the item's row.
  const auto isThisHero = [=](const auto& hero) { return hero.ChrId == item->tableId; };
  const auto runtimeHero = std::ranges::find_if(fight->Runtime.RuntimeChr, isThisHero);
  const auto savedHero = std::ranges::find_if(fight->ChrList, isThisHero);
  // The runtime list alone decides whether the hero is in the run, and its experience gives the
  // level. The other list is needed just for the gun, so a hero missing there is still shown, but
  // without a gun.
  if (runtimeHero == fight->Runtime.RuntimeChr.end()) return false;
  findText("Endless/Lv/Lv")->setText(formatText(G::R("{0}级"), SceneFight::GetLevel(runtimeHero->Exp)));
  const ItemsDeploy* gun = savedHero == fight->ChrList.end()
                               ? nullptr
                               : ItemsDeploy::GetDeployByTableId(EItemCategory::Gun, savedHero->GunId);
  findObject("Endless/Gun")->SetActive(gun != nullptr);
  if (!gun) return true;
  UIHelper::SetItemIcon(findImage("Endless/Gun/Icon"), gun);
  // This runs on each refresh, so the handler is replaced and not added to the earlier ones.
  findButton("Endless/Gun")->clicks.set([=] { UIScreens::GunInfo(gun->id); });
  return true;
}

void UIHeroIcon::RefreshDebris() {
  // A need of 0 hides the bar. This covers cards without the Debris flag as well as heroes for
  // whom HeroSystem reports no pieces to collect.
  const int need = m_flags & Debris ? HeroSystem::GetStarUpNeedDebris(ItemId) : 0;
  m_pieceBar->SetActive(need > 0);
  if (need <= 0) return;
  const int have = ItemsSystem::GetItemCount(m_pieceItemId);
  UIHelper::SetItemIcon(findImage("Debris/BgCard/Icon"), ItemsDeploy::GetDeploy(m_pieceItemId));
  // The casts prevent an integer division: 30 of 40 pieces give 0.75 and not 0. The return above
  // ensures that `need` isn't 0 here.
  findSlider("Debris/Slider")->set(static_cast<float>(have) / static_cast<float>(need));
  findText("Debris/Slider/Mask/txt")
      ->setText(formatText("{0}/{1}", UIHelper::doTransNumTo_K_M(have), UIHelper::doTransNumTo_K_M(need)));
  findObject("Debris/Slider/Lock")->SetActive(!Unlock);
  findImage("Debris/Slider/Mask/FillArea/Fill")->color = Unlock ? kOwned : kLocked;
}

// ---- events

void UIHeroIcon::OnUpgraded(int heroItemId) {
  if (heroItemId == ItemId) Refresh(ItemId);
}

void UIHeroIcon::OnItemChange(const ItemChangeData& data) {
  // The hero is an item too, so a change to it can alter ownership, stars and level, and the whole
  // card is redrawn. A change in its pieces affects nothing but the bar, and only cards with the
  // Debris flag have one.
  if (data.item->itemId == ItemId) Refresh(ItemId);
  else if (m_flags & Debris && data.item->itemId == m_pieceItemId) RefreshDebris();
}
