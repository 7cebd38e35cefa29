/*
 * Fills a window with three grids of labels: the attack values and global bonuses, the final
 * damage after these are combined with the hero, and the hero's own attributes. Show passes both
 * item ids through the UI manager to OnAwake, which reads each value once from the progression
 * systems and creates a label through Add. Nothing is stored or updated later, so the window shows
 * the values of the moment it was opened.
 */
#include "game/screens/city/ui_attr_panel.h"

#include "engine/base/text.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/progression/gun_system.h"
#include "game/meta/progression/hero_system.h"
#include "game/meta/progression/ui_attr_helper.h"
#include "game/screens/battle/ui_attr_label.h"
#include "game/shell/g.h"
#include "game/ui/formats/ui_color_helper.h"
#include "game/ui/formats/ui_helper.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_text.h"

using namespace engine;

WINDOW(UIAttrPanel, "UI/Lobby/UIAttrPanel")

namespace {

constexpr std::string_view kContent = "Bg/Scroll View/Viewport/Content/";

std::string percent(float value) { return UIHelper::toPercent(value, true); }
std::string totalPercent(EAttr kind) { return percent(UIAttrHelper::GetTotalAttr(kind)); }

} // namespace

void UIAttrPanel::Show(int heroItemId, int gunItemId) {
  G::UIManager->ShowWindow<UIAttrPanel>(UILayer::tips, heroItemId, gunItemId);
}

// `grid` is the name of a child of kContent, not a full path. The copy into std::string is needed
// because a string_view can't be appended to.
void UIAttrPanel::Add(std::string_view grid, std::string_view name, const std::string& value) {
  UIAttrLabel::Create(findRect(std::string(kContent).append(grid)), name, value, {}, EAttrLabelStyle::Gun);
}

void UIAttrPanel::OnAwake(int heroItemId, int gunItemId) {
  const auto shortNumber = [](float value) { return UIHelper::doTransNumTo_K_M(value); };
  findText(std::string(kContent) + "TopAttr/Title")->setText(G::R("伤害"));
  findText(std::string(kContent) + "TopOther/Title")->setText(G::R("其他"));

  // Depends on the gun alone; the hero comes in only with the final bullet damage in GridDamage2.
  Add("GridDamage", G::R("子弹攻击力"), shortNumber(GunSystem::GetBulletDamage(gunItemId)));
  Add("GridDamage", G::R("全局子弹伤害"), totalPercent(EAttr::BulletFactor));
  Add("GridDamage", G::R("元素攻击力"), shortNumber(UIAttrHelper::GetElementAtk()));
  Add("GridDamage", G::R("全局元素伤害"), totalPercent(EAttr::ElementFactor));
  Add("GridDamage", G::R("部署物攻击力"), shortNumber(UIAttrHelper::GetSummonAtk()));
  Add("GridDamage", G::R("全局部署物伤害"), totalPercent(EAttr::SummonFactor));
  Add("GridDamage", G::R("区域攻击力"), shortNumber(UIAttrHelper::GetRangeAtk()));
  Add("GridDamage", G::R("全局区域伤害"), totalPercent(EAttr::RangeFactor));
  // Shown as a percentage, unlike the attack rows above, which are shortened amounts.
  Add("GridDamage", G::R("英雄Atk"), percent(HeroSystem::GetHeroAtk(heroItemId).value));
  Add("GridDamage", G::R("全局伤害加成"), totalPercent(EAttr::DamageFactor));

  // Takes the plain text and calls G::R itself, so callers must not translate the name first. The
  // green label sets the final values apart from the rows that lead to them.
  const auto addFinalDamage = [&](const char* name, float value) {
    Add("GridDamage2", UIColorHelper::AddGreenLabel(G::R(name)), shortNumber(value));
  };
  addFinalDamage("最终子弹伤害", UIAttrHelper::GetBulletDamage(heroItemId, gunItemId));
  addFinalDamage("最终元素伤害", UIAttrHelper::GetElementDamage(heroItemId));
  addFinalDamage("最终部署物伤害", UIAttrHelper::GetSummonDamage(heroItemId));
  addFinalDamage("最终区域伤害", UIAttrHelper::GetRangeDamage(heroItemId));
  // The label contains the gun's name, so an id without an item leaves out this row only.
  if (const ItemsDeploy* gun = ItemsDeploy::GetDeploy(gunItemId))
    Add("GridDamage2", formatText(G::R("{0}最终伤害"), gun->GetName()),
        shortNumber(UIAttrHelper::GetFinalGunDamage(heroItemId, gunItemId)));

  // Written out in full, whereas damage goes through the K and M shortening.
  Add("GridRole", G::R("最大血量"), toText(HeroSystem::GetMaxHp(heroItemId)));
  Add("GridRole", G::R("移动速度"), UIHelper::formatFloat(HeroSystem::GetMoveSpeed(heroItemId).value));
  Add("GridRole", G::R("掉落金币"), totalPercent(EAttr::GoldFactor));
  Add("GridRole", G::R("拾取范围"), UIHelper::formatFloat(HeroSystem::GetPickupRange(heroItemId).value));
}
