/*
 * Runs the gun page: a list of cards and, above it, the details of the selected gun. A click on a
 * card leads to SelectGun, which stores the id in m_curItemId and fills the details. The buttons
 * read that field when they are clicked, so they act on the gun shown at that moment. An owned gun
 * gets its level and the upgrade button, any other gun gets the unlock panel. RefreshIconsReds
 * updates the upgrade marks without rebuilding the cards.
 */
#include "game/screens/city/ui_gun.h"

#include "engine/base/text.h"
#include "game/meta/data/hero_tables.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/progression/gun_system.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/progression/stage_system.h"
#include "game/screens/city/card_order.h"
#include "game/screens/city/city_modules.h"
#include "game/screens/city/gun_stat_rows.h"
#include "game/screens/city/gun_stats.h"
#include "game/screens/city/ui_gun_icon.h"
#include "game/screens/city/ui_gun_info.h"
#include "game/screens/city/ui_gun_level_up.h"
#include "game/screens/city/ui_unlock_info.h"
#include "game/shell/g.h"
#include "game/ui/formats/ui_helper.h"
#include "game/ui/model/ui_image.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/motion/tween_helper.h"

#include <algorithm>

using namespace engine;

WINDOW(UIGun, "UI/Lobby/Maincity/UIGun")
CITY_PAGE(Gun, UIGun)

namespace {

constexpr float kSlideOffset = 300;

} // namespace

void UIGun::Bind() {
  m_content = findObject("List/Viewport/Content");
  m_attrGrid = findObject("Top/AttrGrid");
  m_icon = findImage("Top/Icon");
  m_level = findText("Top/LV");
  m_btnLevelUp = findButton("Top/BtnLevelUp");
  m_unlockInfo = bindWidget<UIUnlockInfo>("Top");
  m_btnLevelUp->clicks.add([this] { UIGunLevelUp::Show(m_curItemId); });
  findButton("Top/BtnInfo")->clicks.add([this] { UIGunInfo::Show(m_curItemId); });
  findButton("Top/BtnPurchase")->clicks.add([this] { OnClickPurchase(); });
}

UIGun::UIGun() : UICardPage(EItemCategory::Gun) {}

void UIGun::OnAwake() {
  // Must be read before the first PlayIconAni, which moves the icon. Read during a slide, it would
  // make a position in mid-motion the resting place.
  m_iconRestX = m_icon->node.anchoredPosition().x;
  m_btnLevelUp->setText(G::R("升级"));
  RefreshList();
  ListenToUpgrades({GameEvent::GunLevelUp});
}

bool UIGun::NeedRedTip() {
  return std::ranges::any_of(GunSystem::GetAllActiveGuns(),
                             [](const auto& gun) { return GunSystem::CheckGunCanLevelUp(gun->itemId); });
}

int UIGun::SelectedForMissions() const {
  // The gun set for the current difficulty counts only if the player owns it. Otherwise the result
  // is 0, which stands for no gun.
  const int gun = StageSystem::GetCurrGun(StageSystem::GetCurDifficult());
  return GunSystem::GetGunData(gun) ? gun : 0;
}
Task<RpcResult> UIGun::Purchase(int itemId) { return GunSystem::RpcPurchaseGun(itemId); }

// ---- the list

void UIGun::RefreshList() {
  m_cards = sortedCards(EItemCategory::Gun);
  m_list.Fill(m_content, m_cards, [this](const ItemsDeploy* gun) {
    const auto icon = UIGunIcon::Create(m_content->node, gun->id, [this](int id) { SelectGun(id); });
    // A card that wasn't created is handed on as null before the calls below would dereference it.
    if (!icon) return icon;
    icon->SetSelected(gun->id == m_curItemId);
    icon->SetRed(GunSystem::CheckGunCanLevelUp(gun->id));
    return icon;
  });
}

void UIGun::RefreshIconsReds() {
  for (const auto& icon : m_list.Entries<UIGunIcon>()) icon->SetRed(GunSystem::CheckGunCanLevelUp(icon->GunItemId));
  findObject("Top/BtnLevelUp/RedPoint")->SetActive(GunSystem::CheckGunCanLevelUp(m_curItemId));
}

// ---- the selected gun

void UIGun::SelectGun(int gunItemId, bool force) {
  const ItemsDeploy* item = ItemsDeploy::GetDeploy(gunItemId);
  const GunListDeploy* row = item ? item->GetGunListDeploy() : nullptr;
  // Items without a gun row are ignored. Choosing the gun that is already shown does nothing
  // either, so its icon doesn't slide in again, unless `force` asks for a redraw, which is needed
  // when the gun's own data has changed.
  if (!row || (gunItemId == m_curItemId && !force)) return;
  m_curItemId = gunItemId;
  for (const auto& icon : m_list.Entries<UIGunIcon>()) icon->SetSelected(icon->GunItemId == gunItemId);
  findText("Top/Name")->setText(item->GetName());
  findText("Top/Skill/Desc")->setText(item->GetDesc());
  UIHelper::SetItemIcon(m_icon, item);
  PlayIconAni();
  GunStatRows::Fill(m_attrs, m_attrGrid, GunStats::RowsOf(gunItemId, false));

  // Ownership decides between the two layouts below. Each selection sets both sides explicitly,
  // because the widgets still have the state of the gun shown before.
  const bool owned = GunSystem::GetGunData(gunItemId) != nullptr;
  m_level->SetActive(owned);
  m_level->setText(formatText(G::R("{0}级"), GunSystem::GetLevel(gunItemId)));
  m_btnLevelUp->SetActive(owned);
  findObject("Top/BtnLevelUp/RedPoint")->SetActive(GunSystem::CheckGunCanLevelUp(gunItemId));
  if (owned) m_unlockInfo->Hide();
  else
    m_unlockInfo->Show({.productId = row->productId,
                        .unlockHint = UIHelper::GetGunHeroUnlockDesc(gunItemId, false).text,
                        .bonus = GunStats::OwnershipBonus(gunItemId)});
}

void UIGun::PlayIconAni() {
  // A slide that is still running is stopped first, or two tweens would set x at once when the
  // player switches guns quickly. The icon then jumps 300 units past its resting x and returns in
  // 0.2 seconds, overshooting a little because of the Back curve.
  TweenHelper::Kill(m_icon->node);
  m_icon->node.setAnchoredPosition({m_iconRestX + kSlideOffset, m_icon->node.anchoredPosition().y});
  TweenHelper::DoAnchorPosX(m_icon->node, m_iconRestX, 0.2f, {.ease = {Curve::Back, Side::Out}});
}
