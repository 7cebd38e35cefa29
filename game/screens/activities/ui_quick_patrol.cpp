/*
 * Offers extra patrol rewards through two routes, an ad or a diamond purchase, which both end in
 * ShowRewards. That method reports the result and refreshes the window, so the remaining offers
 * are up to date. The two routes share m_busy, which keeps a purchase from starting while an ad is
 * running.
 */
#include "game/screens/activities/ui_quick_patrol.h"

#include "engine/base/text.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/data/stage_tables.h"
#include "game/meta/progression/patrol_system.h"
#include "game/meta/shop/ad_system.h"
#include "game/shell/busy_guard.h"
#include "game/shell/dbg.h"
#include "game/shell/g.h"
#include "game/ui/formats/ui_helper.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/widgets/ui_reward_icon.h"
#include "game/ui/widgets/ui_reward_panel.h"
#include "game/ui/widgets/ui_tips.h"

using namespace engine;

WINDOW(UIQuickPatrol, "UI/Lobby/UIQuickPatrol")

void UIQuickPatrol::Show() { G::UIManager->ShowWindow<UIQuickPatrol>(UILayer::viewTop); }

void UIQuickPatrol::Bind() {
  PopupWindow::Bind();
  m_btnAd = findButton("Bg/Btns/UIBtnAd");
  m_btnOk = findButton("Bg/Btns/BtnOk");
  m_btnAd->clicks.add([this] { WatchAd(); });
  m_btnOk->clicks.add([this] { Buy(); });
}

void UIQuickPatrol::OnUpdate(float) {
  if (!m_refreshTrigger.Fired()) return;
  // Brings the patrol data up to date first, since Refresh reads the remaining offers from it.
  PatrolSystem::TryPatrolRefresh();
  Refresh();
}

void UIQuickPatrol::Refresh() {
  const Ref<UIElement> content = findObject("Bg/List/Viewport/Content");
  m_list.Fill(content, PatrolSystem::GetPatrolRewards(PatrolDeploy::GetDeploy().quickFactor),
              [content](const ItemStruct& reward) { return UIRewardIcon::Create(content->node, reward); });
  const bool adOffered = PatrolSystem::CheckCanAd(), purchaseOffered = PatrolSystem::CheckCanBuyQuickCount();
  m_btnAd->SetActive(adOffered);
  m_btnOk->SetActive(purchaseOffered);
  // The notice appears only when neither route is left; one remaining offer is enough to hide it.
  findText("Bg/Over")->SetActive(!adOffered && !purchaseOffered);
  findText("Bg/Over")->setText(RefreshTrigger::UsedUpText(G::R("今日次数已经用完")));
  findObject("Bg/Btns/UIBtnAd/RedPoint")->SetActive(adOffered);
  UIHelper::SetPrice(m_btnOk, static_cast<int>(EValueType::Diamond), PatrolSystem::GetQuickCost());
}

Task<> UIQuickPatrol::WatchAd() {
  const BusyGuard guard(m_busy);
  if (!guard || !PatrolSystem::CheckCanAd()) co_return;
  // Closing the ad early or failing to load it gives a code other than Reward, and then nothing is
  // requested.
  if (co_await AdSystem::ShowAd(EAdScene::QuickPatrol, EAdType::Rewarded) == EAdBackCode::Reward)
    ShowRewards(PatrolSystem::RpcAdQuick(), "RpcAdQuick");
}

void UIQuickPatrol::Buy() {
  // Reading the flag is enough here: this method never suspends, so it has no need to hold a guard
  // itself.
  if (m_busy) return;
  const RpcResult result = PatrolSystem::RpcBuyQuick();
  // A lack of diamonds is an ordinary outcome. It gets a tip instead of the error log that
  // ShowRewards would write.
  if (result.Ret == -2)
    return UITips::Show(formatText(G::R("{0}不足"), ItemsDeploy::GetDeploy(int(EValueType::Diamond))->GetName()));
  ShowRewards(result, "RpcBuyQuick");
}

void UIQuickPatrol::ShowRewards(const RpcResult& result, std::string_view operation) {
  if (result.Ret == 1) UIRewardPanel::Show(result.Rewards);
  else Dbg::LogError(formatText("PatrolSystem.{0} error, ret: {1}", operation, result.Ret));
  // The window may have closed during the ad. The reward panel still opens, but the widgets are
  // left alone.
  if (!disposed) Refresh();
}
