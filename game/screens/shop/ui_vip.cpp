/*
 * Provides three windows for the VIP membership: the offer, the daily reward for members, and a
 * list of benefits. The entry in the city opens the reward window for members and the offer for
 * others. A successful purchase replaces the offer by the reward window, from which the list of
 * benefits can be opened. The reward window follows the state in VipSystem and closes after a
 * claim or when the membership has ended.
 */
#include "game/screens/shop/ui_vip.h"

#include "engine/base/text.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/data/module.h"
#include "game/meta/data/pass_tables.h"
#include "game/meta/shop/purchase_system.h"
#include "game/meta/shop/vip_system.h"
#include "game/screens/city/city_modules.h"
#include "game/screens/shop/ui_vip_permission.h"
#include "game/shell/dbg.h"
#include "game/shell/time_utils.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/widgets/ui_reward_icon.h"
#include "game/ui/widgets/ui_reward_panel.h"

using namespace engine;

WINDOW(UIVip, "UI/Lobby/UIVip")
WINDOW(UIVipReward, "UI/Lobby/UIVipReward")
WINDOW(UIVipPreview, "UI/Lobby/UIVipPreview")
CITY_WINDOW(Vip, [] { VipSystem::InVip() ? UIVipReward::Show() : UIVip::Show(); })

namespace {

constexpr float kIconSize = 176;

std::string moduleName() {
  // The display name is stored in the items table under the id of the module. Without a row the
  // title stays empty.
  const ItemsDeploy* item = ItemsDeploy::GetDeploy(static_cast<int>(EModule::Vip));
  return item ? item->GetName() : "";
}

std::shared_ptr<UIVipPermission> addPermission(Node list, const VipPermissionDeploy* row) {
  return UIVipPermission::Create(list, row->icon, VipSystem::GetPermissionDesc(*row));
}

} // namespace

// ---- the offer

void UIVip::Show() { G::UIManager->ShowWindow<UIVip>(UILayer::view); }

void UIVip::OnAwake() {
  int diamonds = 0; // total of all days
  // 100 diamonds a day for 30 days add up to 3000. Amounts are added without regard to the item,
  // so the total is right only while all daily rewards are diamonds.
  for (const ItemStruct& reward : VipSystem::GetVipDailyRewards()) diamonds += reward.ct * VipDeploy::GetDeploy().day;
  findText("Bg/Title/Text")->setText(moduleName());
  findText("Bg/ListTitle")->setText(G::R("所有VIP权限一览:"));
  findText("Bg/Desc")->setText(G::R("成为VIP每日领取大量钻石"));
  findText("Bg/Desc2")->setText(G::R("一次性付费,无需订阅,到期后自动停止."));
  findText("Bg/Badge/Text")->setText(G::R("价值"));
  findText("Bg/Badge/Value/Num")->setText(toText(diamonds));
  // This is fixed text, while the total above uses the number of days in the table. Both have to
  // change together.
  findText("Bg/BtnBuy/Name")->setText(G::R("30天"));
  findText("Bg/BtnBuy/Price")->setText(PurchaseSystem::GetPrice(VipDeploy::GetDeploy().productId));
  findButton("Bg/BtnBuy")->clicks.add([this] { return Buy(); });
  const Ref<UIElement> list = findObject("Bg/List/Viewport/Content");
  m_list.Fill(list, VipPermissionDeploy::GetDeployList(),
              [list](const VipPermissionDeploy* row) { return addPermission(list->node, row); });
}

Task<> UIVip::Buy() {
  // With any result but 1 the offer stays open, so the player can try again.
  if (co_await VipSystem::RpcPurchaseVip() != 1) co_return;
  close();
  UIVipReward::Show();
}

// ---- daily diamonds

void UIVipReward::Show() { G::UIManager->ShowWindow<UIVipReward>(UILayer::view); }

void UIVipReward::OnAwake() {
  findText("Bg/Title/Text")->setText(moduleName());
  findText("Bg/Label")->setText(G::R("这是你今天的奖励"));
  findText("Bg/Claimed")->setText(G::R("今日已领取"));
  findText("Bg/LeftTime")->setText(formatText(G::R("剩余时间:{0}"), TimeUtils::GetLeftDay(VipSystem::GetLeftTime())));
  findButton("Bg/BtnInfo")->clicks.add(UIVipPreview::Show);
  findButton("Bg/BtnClaim")->setText(G::R("领取"));
  findButton("Bg/BtnClaim")->clicks.add([this] { Claim(); });
  Refresh();
}

void UIVipReward::OnUpdate(float) {
  // When the trigger fires, a member may have a new reward to claim, so the window is refreshed.
  // If the membership is over, it closes.
  if (m_refreshTrigger.Fired(VipSystem::GetData().endTime)) VipSystem::InVip() ? Refresh() : close();
}

void UIVipReward::Refresh() {
  const bool canClaim = VipSystem::CheckCanGetDailyReward();
  // The icons are closed before the list is cleared, because clearing it only drops the
  // references. Each refresh would otherwise add another set next to the old one.
  for (const auto& icon : m_icons) icon->close();
  m_icons.clear();
  for (const ItemStruct& reward : VipSystem::GetVipDailyRewards()) {
    // The icons show by their style whether today's reward is still open, in step with the button
    // and the note below.
    m_icons.push_back(UIRewardIcon::Create(findObject("Bg/Middle")->node, reward, {},
                                           canClaim ? UIRewardIcon::Plain : UIRewardIcon::Claimed));
    m_icons.back()->root->node.setSize({kIconSize, kIconSize});
  }
  // The button and the note share one place in the flow: exactly one of them is visible.
  findObject("Bg/BtnClaim")->SetActive(canClaim);
  findObject("Bg/Claimed")->SetActive(!canClaim);
}

void UIVipReward::Claim() {
  const RpcResult result = VipSystem::RpcGetDailyReward();
  if (result.Ret != 1) {
    Dbg::LogError(formatText("VipSystem.RpcGetDailyReward error, ret:{0}", result.Ret));
    // The window stays open after a failure and reads the state again, so the button disappears if
    // nothing can be claimed.
    return Refresh();
  }
  UIRewardPanel::Show(result.Rewards);
  close();
}

// ---- benefits

void UIVipPreview::Show() { G::UIManager->ShowWindow<UIVipPreview>(UILayer::view); }

void UIVipPreview::OnAwake() {
  findText("Bg/Title/Text")->setText(moduleName());
  findText("Bg/Label")->setText(G::R("Vip权限一览"));
  const Node list = findObject("Bg/List/Viewport/Content")->node;
  // Creates all entries at once, whereas the offer fills the same list through a ListFill.
  for (const VipPermissionDeploy* row : VipPermissionDeploy::GetDeployList()) addPermission(list, row);
}
