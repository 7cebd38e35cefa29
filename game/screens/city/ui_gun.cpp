#include "game/screens/city/ui_gun.h"

#include "engine/base/text.h"
#include "game/meta/data/hero_tables.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/progression/gun_system.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/progression/stage_system.h"
#include "game/meta/shop/purchase_system.h"
#include "game/screens/city/card_order.h"
#include "game/screens/city/city_modules.h"
#include "game/screens/city/gun_figures.h"
#include "game/screens/city/gun_rows.h"
#include "game/screens/city/ui_gun_icon.h"
#include "game/screens/city/ui_gun_info.h"
#include "game/screens/city/ui_gun_level_up.h"
#include "game/screens/city/ui_way_to_own.h"
#include "game/shell/busy.h"
#include "game/shell/g.h"
#include "game/ui/formats/ui_helper.h"
#include "game/ui/model/ui_image.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/motion/tween_helper.h"
#include "game/ui/widgets/ui_reward_panel.h"

#include <algorithm>

using namespace engine;

WINDOW(UIGun, "UI/Lobby/Maincity/UIGun")
CITY_PAGE(Gun, UIGun)

namespace {

constexpr float kFromTheRight = 300;

} // namespace

void UIGun::Bind() {
  m_content = findObject("List/Viewport/Content");
  m_attrGrid = findObject("Top/AttrGrid");
  m_icon = findImage("Top/Icon");
  m_level = findText("Top/LV");
  m_btnLevelUp = findButton("Top/BtnLevelUp");
  m_wayToOwn = bindWidget<UIWayToOwn>("Top");
  m_btnLevelUp->clicks.add([this] { UIGunLevelUp::Show(m_curGunItemId); });
  findButton("Top/BtnInfo")->clicks.add([this] { UIGunInfo::Show(m_curGunItemId); });
  findButton("Top/BtnPurchase")->clicks.add([this] { OnClickPurchase(); });
}

void UIGun::OnAwake() {
  m_iconPlace = m_icon->node.anchored().x;
  m_btnLevelUp->setText(G::R("升级"));
  RefreshList();
  GameEventCenter::Add(GameEvent::OnItemChange, this, &UIGun::OnItemChange);
  GameEventCenter::Add(GameEvent::GunLevelUp, this, &UIGun::OnGunLevelUp);
}

bool UIGun::NeedRedTip() {
  return std::ranges::any_of(GunSystem::GetAllActiveGuns(),
                             [](const auto& gun) { return GunSystem::CheckGunCanLevelUp(gun->itemId); });
}

// The gun that goes out tonight hangs in the light first.
void UIGun::onSwitch(bool isOn, const std::any&) {
  if (!isOn || m_guns.empty()) return;
  const int current = StageSystem::GetCurrGun(StageSystem::GetCurDifficult());
  SelectGun(GunSystem::GetGunData(current) ? current : m_guns.front()->id, true);
  RefreshIconsReds();
}

// ---- the list

void UIGun::RefreshList() {
  m_guns = ownedFirst(EItemCategory::Gun);
  m_list.Fill(m_content, m_guns, [this](const ItemsDeploy* gun) {
    const auto icon = UIGunIcon::Create(m_content->node, gun->id, [this](int id) { SelectGun(id); });
    if (!icon) return icon;
    icon->SetSelected(gun->id == m_curGunItemId);
    icon->SetRed(GunSystem::CheckGunCanLevelUp(gun->id));
    return icon;
  });
}

void UIGun::RefreshIconsReds() {
  for (const auto& icon : m_list.Entries<UIGunIcon>()) icon->SetRed(GunSystem::CheckGunCanLevelUp(icon->GunItemId));
  findObject("Top/BtnLevelUp/RedPoint")->SetActive(GunSystem::CheckGunCanLevelUp(m_curGunItemId));
}

void UIGun::OnUpdate(float deltaTime) {
  UIMainCityTab::OnUpdate(deltaTime);
  if (std::exchange(m_asksReds, false)) RefreshIconsReds();
}

void UIGun::OnItemChange(const ItemChangeData& data) {
  const ItemsDeploy* item = ItemsDeploy::GetDeploy(data.item->itemId);
  if (item && item->category == EItemCategory::Gun) RefreshList();
  m_asksReds = true;
}

void UIGun::OnGunLevelUp(int gunItemId) {
  if (gunItemId == m_curGunItemId) SelectGun(gunItemId, true);
  m_asksReds = true;
}

// ---- the one over the bench

void UIGun::SelectGun(int gunItemId, bool force) {
  const ItemsDeploy* item = ItemsDeploy::GetDeploy(gunItemId);
  const GunListDeploy* row = item ? item->GetGunListDeploy() : nullptr;
  if (!row || (gunItemId == m_curGunItemId && !force)) return;
  m_curGunItemId = gunItemId;
  for (const auto& icon : m_list.Entries<UIGunIcon>()) icon->SetSelected(icon->GunItemId == gunItemId);
  findText("Top/Name")->setText(item->GetName());
  findText("Top/Skill/Desc")->setText(item->GetDesc());
  UIHelper::SetItemIcon(m_icon, item);
  PlayIconAni();
  GunRows::Fill(m_attrs, m_attrGrid, GunFigures::Of(gunItemId, false));

  const bool owned = GunSystem::GetGunData(gunItemId) != nullptr;
  m_level->SetActive(owned);
  m_level->setText(compose(G::R("{0}级"), GunSystem::GetLevel(gunItemId)));
  m_btnLevelUp->SetActive(owned);
  findObject("Top/BtnLevelUp/RedPoint")->SetActive(GunSystem::CheckGunCanLevelUp(gunItemId));
  if (owned) m_wayToOwn->Hide();
  else
    m_wayToOwn->Show({.productId = row->productId,
                      .where = UIHelper::GetGunHeroUnlockDesc(gunItemId, false).text,
                      .brings = GunFigures::OwningIt(gunItemId)});
}

void UIGun::PlayIconAni() {
  TweenHelper::Kill(m_icon->node);
  m_icon->node.setAnchored({m_iconPlace + kFromTheRight, m_icon->node.anchored().y});
  TweenHelper::DoAnchorPosX(m_icon->node, m_iconPlace, 0.2f, {.ease = {Curve::Back, Side::Out}});
}

Task<> UIGun::OnClickPurchase() {
  const Busy busy(m_busy);
  if (!busy) co_return;
  const RpcResult result = co_await GunSystem::RpcPurchaseGun(m_curGunItemId);
  if (result.Ret != 1) co_return PurchaseSystem::LogFailure("GunSystem.RpcPurchaseGun", result.Ret);
  co_await UIRewardPanel::Show(result.Rewards);
  if (!disposed) SelectGun(m_curGunItemId, true);
}
