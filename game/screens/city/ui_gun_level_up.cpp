/*
 * Raises an owned gun by one level per click. Show refuses guns that the player doesn't own.
 * Refresh puts the values of the current level beside those of the next one and sets the two
 * costs. LevelUp checks these costs, sends the request and calls Refresh again, so the window
 * stays open and ready for another level.
 */
#include "game/screens/city/ui_gun_level_up.h"

#include "engine/base/text.h"
#include "game/meta/data/hero_tables.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/progression/gun_system.h"
#include "game/meta/progression/ui_attr_helper.h"
#include "game/screens/city/ui_cost.h"
#include "game/screens/city/ui_gun_info.h"
#include "game/shell/dbg.h"
#include "game/shell/g.h"
#include "game/shell/ui_sound.h"
#include "game/ui/formats/ui_color_helper.h"
#include "game/ui/formats/ui_helper.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/motion/tween_helper.h"
#include "game/ui/motion/ui_ani_helper.h"
#include "game/ui/widgets/ui_tips.h"

using namespace engine;

WINDOW(UIGunLevelUp, "UI/Lobby/UIGunLevelUp")

void UIGunLevelUp::Show(int gunItemId) {
  if (GunSystem::GetGunData(gunItemId)) G::UIManager->ShowWindow<UIGunLevelUp>(UILayer::view, gunItemId);
}

void UIGunLevelUp::Bind() {
  PopupWindow::Bind();
  m_btnOk = findButton("Bg/Bottom/BtnOk");
  m_pieceCost = bindWidget<UICost>("Bg/Bottom/Currency/A");
  m_itemCost = bindWidget<UICost>("Bg/Bottom/Currency/B");
  m_btnOk->clicks.add([this] { LevelUp(); });
  findButton("Bg/BtnInfo")->clicks.add([this] { UIGunInfo::Show(m_gunItemId); });
}

void UIGunLevelUp::OnAwake(int gunItemId) {
  m_gunItemId = gunItemId;
  const ItemsDeploy& item = *ItemsDeploy::GetDeploy(gunItemId);
  findText("Bg/Top/Text_Title")->setText(item.GetName());
  UIHelper::SetItemIcon(findImage("Bg/Icon"), &item);
  findText("Bg/Level/Title")->setText(G::R("等级"));
  findText("Bg/Atk/Title")->setText(G::R("子弹攻击力"));
  findText("Bg/Damage/Title")->setText(UIAttrHelper::GetAttrName(item.GetGunListDeploy()->otherDamageType));
  Refresh();
}

void UIGunLevelUp::Refresh() {
  const int level = GunSystem::GetLevel(m_gunItemId);
  // The row of a level holds the price of leaving it: going from level 4 to 5 uses the costs in
  // row 4. If there is no row for the next level, the gun has reached the maximum.
  const GunLevelUpDeploy *row = GunLevelUpDeploy::GetDeploy(level), *next = GunLevelUpDeploy::GetDeploy(level + 1);
  const auto show = [&](const char* line, const std::string& now, const std::string& afterUpgrade) {
    findText(std::string(line) + "/Left")->setText(now);
    // Without a next row, `afterUpgrade` is ignored and "/" is shown. This is why the calls below
    // can pass an empty string in that case.
    findText(std::string(line) + "/Right")->setText(next ? UIColorHelper::AddGreenLabel(afterUpgrade) : "/");
  };
  show("Bg/Level", toText(level), toText(level + 1));
  show("Bg/Atk", toText(GunSystem::GetLevelBulletDamage(m_gunItemId, level)),
       next ? toText(GunSystem::GetLevelBulletDamage(m_gunItemId, level + 1)) : "");
  show("Bg/Damage", row ? UIHelper::toPercent(row->otherDamage, true) : "/",
       next ? UIHelper::toPercent(next->otherDamage, true) : "");

  // Both rows are needed: `row` for the costs and `next` for a level to reach. If either is
  // missing, the costs become 0 and the button is disabled.
  const bool canLevelUp = row && next;
  m_btnOk->setText(canLevelUp ? G::R("升级") : G::R("已满级"));
  m_btnOk->SetEnable(canLevelUp);
  m_pieceCost->Show(ItemsDeploy::GetDeploy(m_gunItemId)->GetGunListDeploy()->debrisId,
                    canLevelUp ? row->debrisCount : 0);
  m_itemCost->Show(canLevelUp ? row->costItem1 : 0, canLevelUp ? row->costCount1 : 0);
  // Has to follow the two Show calls, because CanPay judges the costs that they set. The test of
  // canLevelUp keeps the dot off at the maximum level, where the costs are 0 and nothing is left
  // to buy.
  findObject("Bg/Bottom/BtnOk/RedPoint")->SetActive(canLevelUp && m_pieceCost->CanPay() && m_itemCost->CanPay());
}

void UIGunLevelUp::LevelUp() {
  if (!m_pieceCost->CheckEnough() || !m_itemCost->CheckEnough()) return;
  const auto damage = [this] { return GunSystem::GetLevelBulletDamage(m_gunItemId, GunSystem::GetLevel(m_gunItemId)); };
  // Taken before the request, because the lambda looks up the gun's current level each time. After
  // a successful upgrade the same call gives the new damage.
  const int before = damage();
  // Any result other than 1 is a failure: it is logged, and the window keeps its old values.
  if (const int result = GunSystem::RpcLevelUp(m_gunItemId); result != 1)
    return Dbg::LogError(formatText("GunSystem.RpcLevelUp error, ret:{0}", result));
  UITips::Show(G::R("升级成功"), 2, true);
  UISound::Play(EUISound::Upgrade);
  UIAniHelper::PlayEffect("RewardEffect", findRect("Bg/effectSlot"));
  Refresh();
  // The counter starts after Refresh, which writes the final number into the same text and would
  // disturb the animation if it came later. The previous counter is stopped first, so that two
  // quick upgrades don't both write to the text.
  m_countTween.kill();
  m_countTween = TweenHelper::DoCounterNumber(findText("Bg/Atk/Left"), before, damage(), 0.4f);
}
