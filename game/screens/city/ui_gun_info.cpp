/*
 * Fills a popup with the details of one gun: texts, icon, level, stat rows, and either its unlock
 * condition or the global bonuses it gives. Show is the entry point, also for screens that call
 * UIScreens::GunInfo, and opens the window only for items that have a gun row. OnAwake depends on
 * that check when it dereferences the item and the gun row. It sets the whole content once, and
 * nothing here updates it while the window is open.
 */
#include "game/screens/city/ui_gun_info.h"

#include "engine/base/text.h"
#include "game/meta/data/hero_tables.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/progression/gun_system.h"
#include "game/meta/progression/ui_attr_helper.h"
#include "game/screens/city/gun_stat_rows.h"
#include "game/shell/g.h"
#include "game/shell/hook.h"
#include "game/ui/formats/ui_helper.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_screens.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/widgets/ui_rarity_bg.h"

using namespace engine;

WINDOW(UIGunInfo, "UI/Lobby/UIGunInfo")

HOOK(UIScreens::GunInfo, UIGunInfo::Show)

namespace {

// Returns the bonuses for owning the gun and for its level, as one row if both raise the same attribute.
std::vector<GunStats::Row> globalBonuses(int gunItemId, const GunListDeploy& gun) {
  const GunSystem::Bonus levelBonus = GunSystem::GetGunLevelUpAddAttr(gunItemId);
  // Both values must be above 0 before the kinds are compared, so a missing level bonus can't be
  // merged by accident. For example, 0.05 for owning and 0.03 for the level on the same attribute
  // give one row of 0.08. On different attributes they give two rows.
  const bool sameAttribute = levelBonus.value > 0 && gun.unlockValue > 0 && levelBonus.kind == gun.unlockType;
  std::vector<GunStats::Row> rows;
  const auto add = [&](EAttr kind, float value) {
    // A bonus of 0 gets no row, so the result can be empty.
    if (value > 0) rows.push_back({UIAttrHelper::GetAttrName(kind), UIHelper::toPercent(value, true)});
  };
  add(gun.unlockType, gun.unlockValue + (sameAttribute ? levelBonus.value : 0));
  if (!sameAttribute) add(levelBonus.kind, levelBonus.value);
  return rows;
}

} // namespace

void UIGunInfo::Show(int gunItemId) {
  const ItemsDeploy* item = ItemsDeploy::GetDeploy(gunItemId);
  if (item && item->GetGunListDeploy()) G::UIManager->ShowWindow<UIGunInfo>(UILayer::tips, gunItemId);
}

void UIGunInfo::OnAwake(int gunItemId) {
  const ItemsDeploy& item = *ItemsDeploy::GetDeploy(gunItemId);
  const bool owned = GunSystem::GetGunData(gunItemId) != nullptr;
  findText("Bg/Top/TopAttr/Title")->setText(item.GetName());
  findText("Bg/Top/Desc/Desc")->setText(item.GetDesc());
  UIHelper::SetItemIcon(findImage("Bg/Icon"), &item);
  // As on the gun's card, a gun that isn't owned is shown with rarity 1 and without a level.
  findRarityBg("Bg/Rarity")->SetRarity(owned ? GunSystem::GetRarity(gunItemId) : 1);
  findText("Bg/Top/LV")->setText(owned ? formatText(G::R("{0}级"), GunSystem::GetLevel(gunItemId)) : "");

  findObject("Bg/UnlockPanel")->SetActive(!owned);
  findObject("Bg/UnlockPanel/Slider")->SetActive(false);
  findText("Bg/UnlockPanel/Title")->setText(G::R("解锁条件:"));
  if (!owned) findText("Bg/UnlockPanel/Name")->setText(UIHelper::GetGunHeroUnlockDesc(gunItemId, false).text);

  findText("Bg/Vert/Title1/Title")->setText(G::R("枪械属性"));
  findText("Bg/Vert/Title2/Title")->setText(G::R("全局属性"));
  GunStatRows::Fill(m_gunStats, findObject("Bg/Vert/Grid1"), GunStats::RowsOf(gunItemId, true));
  // A gun gives its bonuses only once it is owned. With no rows, the title and the grid are both
  // hidden, so no empty section remains.
  const auto bonuses = owned ? globalBonuses(gunItemId, *item.GetGunListDeploy()) : std::vector<GunStats::Row>();
  findObject("Bg/Vert/Title2")->SetActive(!bonuses.empty());
  findObject("Bg/Vert/Grid2")->SetActive(!bonuses.empty());
  GunStatRows::Fill(m_globalBonuses, findObject("Bg/Vert/Grid2"), bonuses);
}
