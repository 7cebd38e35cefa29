/*
 * Draws one gun card and keeps it current. Create passes its arguments through the UI manager to
 * OnAwake, which stores them and calls Refresh. Refresh takes ownership, rarity and level from
 * GunSystem, and name and icon from the item table. A GunLevelUp event for the same gun runs
 * Refresh again, so the card updates itself.
 */
#include "game/screens/city/ui_gun_icon.h"

#include "engine/base/text.h"
#include "game/meta/data/hero_tables.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/progression/endless_system.h"
#include "game/meta/progression/gun_system.h"
#include "game/shell/g.h"
#include "game/ui/formats/ui_helper.h"
#include "game/ui/model/ui_image.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/widgets/ui_rarity_bg.h"

#include <algorithm>

using namespace engine;

WINDOW(UIGunIcon, "UI/Comps/UIGunIcon")

std::shared_ptr<UIGunIcon> UIGunIcon::Create(Node parent, int gunItemId, Handler<int> onClick, bool fromEndless) {
  return G::UIManager->ShowWidget<UIGunIcon>(parent, gunItemId, onClick, fromEndless);
}

void UIGunIcon::Bind() {
  m_btn = findButton("");
  m_rarity = findRarityBg("RarityFrame");
  m_icon = findImage("Icon");
  m_txtName = findText("TxtName");
  m_txtLevel = findText("Lv");
  m_select = findObject("Select");
  m_upArrow = findObject("UpArrow");
  m_lock = findObject("Lock");
  m_purchaseMark = findObject("PurchaseMark");
  m_endless = findObject("Endless");
  // The handler and the id are looked up at click time, so SetClick and Refresh can change them
  // without binding the button again.
  m_btn->clicks.add([this] { m_onClick(GunItemId); });
}

void UIGunIcon::OnAwake() {
  SetSelected(false);
  SetRed(false);
  GameEventCenter::Add(GameEvent::GunLevelUp, this, &UIGunIcon::OnGunLevelUp);
}
void UIGunIcon::OnAwake(int gunItemId, const Handler<int>& onClick, bool fromEndless) {
  OnAwake();
  m_onClick = onClick;
  // Has to be set before Refresh, which decides by it whether to look for the gun's owner.
  m_fromEndless = fromEndless;
  Refresh(gunItemId);
}

void UIGunIcon::SetClick(Handler<int> onClick) {
  m_onClick = std::move(onClick);
  m_btn->SetClickScale(static_cast<bool>(m_onClick));
}

void UIGunIcon::Refresh(int gunItemId) {
  GunItemId = gunItemId;
  Unlock = GunSystem::GetGunData(gunItemId) != nullptr;
  m_lock->SetActive(!Unlock);
  // A locked gun has no rarity or level of its own yet, so it is drawn with rarity 1 and an empty
  // level.
  m_rarity->SetRarity(Unlock ? GunSystem::GetRarity(gunItemId) : 1);
  m_txtLevel->setText(Unlock ? formatText(G::R("{0}级"), GunSystem::GetLevel(gunItemId)) : "");
  // Hidden on every refresh, because RefreshEndless can only turn it on. Otherwise a gun that no
  // hero uses any longer would keep the mark.
  m_endless->SetActive(false);
  const ItemsDeploy* item = ItemsDeploy::GetDeploy(gunItemId);
  if (!item) return;
  UIHelper::SetItemIcon(m_icon, item);
  m_txtName->setText(item->GetName());
  const GunListDeploy* row = item->GetGunListDeploy();
  m_purchaseMark->SetActive(!Unlock && row && !row->productId.empty());
  if (m_fromEndless && Unlock) RefreshEndless();
}

void UIGunIcon::RefreshEndless() {
  const int owner = EndlessSystem::GetGunOwner(GunItemId);
  // An owner of 0 means that no hero of the run uses the gun, so the card keeps its normal name.
  if (owner == 0) return;
  m_endless->SetActive(true);
  m_txtName->setText("");
  findText("Endless/Bg/txt")->setText(G::R("已占用"));
  UIHelper::SetItemIcon(findImage("Endless/Gun/Icon"), ItemsDeploy::GetDeploy(owner));
}

void UIGunIcon::OnGunLevelUp(int gunItemId) {
  if (gunItemId == GunItemId) Refresh(GunItemId);
}
