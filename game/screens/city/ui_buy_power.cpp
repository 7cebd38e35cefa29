/*
 * Offers two independent ways to get stamina, each with its own daily limit. Both end in
 * ShowRewards, which takes the result of the RPC, shows the rewards and redraws the window. The
 * counts live in PowerSystem, and Refresh reads them anew each time.
 */
#include "game/screens/city/ui_buy_power.h"

#include "engine/base/text.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/data/stage_tables.h"
#include "game/meta/progression/power_system.h"
#include "game/meta/shop/ad_system.h"
#include "game/shell/busy_guard.h"
#include "game/shell/dbg.h"
#include "game/shell/g.h"
#include "game/ui/formats/ui_helper.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/widgets/ui_reward_panel.h"
#include "game/ui/widgets/ui_tips.h"

using namespace engine;

WINDOW(UIBuyPower, "UI/Lobby/UIBuyPower")

namespace {
constexpr int kDiamond = static_cast<int>(EValueType::Diamond);
} // namespace

void UIBuyPower::Show() { G::UIManager->ShowWindow<UIBuyPower>(UILayer::view); }

void UIBuyPower::Bind() {
  PopupWindow::Bind();
  m_usedUpText = findText("Bg/Over");
  m_btnOk = findButton("Bg/Btns/BtnOk");
  m_btnAd = findButton("Bg/Btns/UIBtnAd");
  m_btnOk->clicks.add([this] { Buy(); });
  m_btnAd->clicks.add([this] { WatchAd(); });
}

void UIBuyPower::OnAwake() {
  findText("Bg/Top/Text_Title")->setText(G::R("购买体力"));
  Refresh();
}

void UIBuyPower::OnUpdate(float) {
  if (!m_refreshTrigger.Fired()) return;
  // Must come before Refresh, which would otherwise draw the old counts.
  PowerSystem::TryRefreshDailyBuy();
  Refresh();
}

void UIBuyPower::Refresh() {
  const PowerDeploy& row = PowerDeploy::GetDeploy();
  findText("Bg/UICurrencyItem/Text")->setText(formatText("x{0}", row.buyAdd));
  const bool adOffered = PowerSystem::CheckCanAdPower(), purchaseOffered = PowerSystem::GetBuyPowerLeftCount() > 0;
  // The text appears only when both offers are gone; with one left, just that button is visible.
  m_usedUpText->SetActive(!adOffered && !purchaseOffered);
  m_usedUpText->setText(RefreshTrigger::UsedUpText(G::R("今日次数已经用完")));
  m_btnAd->SetActive(adOffered);
  m_btnAd->setText(formatText("{0}/{1}", PowerSystem::GetData().todayAd, row.adMax));
  m_btnOk->SetActive(purchaseOffered);
  if (purchaseOffered) UIHelper::SetPrice(m_btnOk, kDiamond, PowerSystem::GetBuyCost());
}

void UIBuyPower::Buy() {
  // -3 means too few diamonds and gets a tip. Other codes go on to the RPC, whose own result
  // decides.
  if (PowerSystem::CheckCanBuyPower() == -3)
    return UITips::Show(formatText(G::R("{0}不足"), ItemsDeploy::GetDeploy(kDiamond)->GetName()));
  ShowRewards(PowerSystem::RpcBuyPower());
}

Task<> UIBuyPower::WatchAd() {
  // The ad suspends this coroutine, so a second click could start another one. The guard ends such
  // a call at once.
  const BusyGuard guard(m_busy);
  if (!guard || !PowerSystem::CheckCanAdPower()) co_return;
  // Any other outcome of the ad ends here without a reward or a message.
  if (co_await AdSystem::ShowAd(EAdScene::BuyPower, EAdType::Rewarded) == EAdBackCode::Reward)
    ShowRewards(PowerSystem::RpcAdGetPower());
}

void UIBuyPower::ShowRewards(const RpcResult& result) {
  if (result.Ret != 1) return Dbg::LogError(formatText("PowerSystem.RpcBuyPower error:{0}", result.Ret));
  UIRewardPanel::Show(result.Rewards);
  // The window may have been closed during the ad. The rewards are still shown then, but its
  // widgets must not be touched.
  if (!disposed) Refresh();
}
