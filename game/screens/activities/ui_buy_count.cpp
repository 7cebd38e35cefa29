/*
 * Offers extra challenge attempts for diamonds or for an ad. Refresh reads the remaining offers
 * from ChallengeSystem and shows or hides the buttons to match. Buy and WatchAd ask
 * ChallengeSystem for the attempt and meet in OnBought, which updates the window and tells the
 * caller. A diamond purchase closes the window, while an ad leaves it open for another one.
 */
#include "game/screens/activities/ui_buy_count.h"

#include "engine/base/text.h"
#include "game/meta/data/challenge_tables.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/progression/challenge_system.h"
#include "game/meta/shop/ad_system.h"
#include "game/screens/activities/challenge_panel.h"
#include "game/shell/busy_guard.h"
#include "game/shell/dbg.h"
#include "game/shell/g.h"
#include "game/ui/formats/ui_color_helper.h"
#include "game/ui/formats/ui_helper.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/widgets/ui_tips.h"

using namespace engine;

WINDOW(UIBuyCount, "UI/Lobby/UIBuyCount")

namespace {
// Serves both as the currency in SetPrice and as the item id whose name appears in the "not
// enough" tip.
constexpr int kDiamond = static_cast<int>(EValueType::Diamond);
} // namespace

void UIBuyCount::Show(EChallengeType type, Handler<> onSuccess) {
  G::UIManager->ShowWindow<UIBuyCount>(UILayer::viewTop, type, onSuccess);
}

void UIBuyCount::Bind() {
  PopupWindow::Bind();
  m_usedUpText = findText("Bg/Over");
  m_desc = findObject("Bg/Desc");
  m_btnOk = findButton("Bg/Btns/BtnOk");
  m_btnAd = findButton("Bg/Btns/UIBtnAd");
  m_btnOk->clicks.add([this] { Buy(); });
  m_btnAd->clicks.add([this] { return WatchAd(); });
}

void UIBuyCount::OnAwake(EChallengeType type, const Handler<>& onSuccess) {
  m_type = type;
  m_onSuccess = onSuccess;
  findText("Bg/Top/Text_Title")->setText(G::R("购买挑战次数"));
  findText("Bg/Desc")->setText(
      formatText(G::R("是否购买{0}的次数?"), UIColorHelper::AddYellowLabel(ChallengePanel::NameOf(type))));
  Refresh();
}

void UIBuyCount::OnUpdate(float) {
  if (m_refreshTrigger.Fired()) Refresh();
}

// With one ad left and no diamond purchase, the ad button is visible, while the description, the
// OK button and the used-up text are hidden. The used-up text needs both offers to be gone.
void UIBuyCount::Refresh() {
  const bool adOffered = ChallengeSystem::GetAdBuyDayCount(m_type) > 0;
  const bool purchaseOffered = ChallengeSystem::GetDiamondBuyDayCount(m_type) > 0;
  m_usedUpText->SetActive(!adOffered && !purchaseOffered);
  m_usedUpText->setText(RefreshTrigger::UsedUpText(G::R("今日可购买的次数已经用完")));
  m_btnAd->SetActive(adOffered);
  m_btnAd->setText(
      formatText("{0}/{1}", ChallengeSystem::GetData(m_type).todayAd, ChallengeDeploy::GetDeploy(m_type)->adMax));
  m_btnOk->SetActive(purchaseOffered);
  m_desc->SetActive(purchaseOffered);
  if (purchaseOffered) UIHelper::SetPrice(m_btnOk, kDiamond, ChallengeSystem::GetBuyCost(m_type));
}

// A result of -3 is shown to the player as a lack of diamonds, before the purchase is requested.
// Other failures come back from the request and are logged, and the window stays open.
void UIBuyCount::Buy() {
  if (ChallengeSystem::CheckCanBuyDayCount(m_type) == -3)
    return UITips::Show(formatText(G::R("{0}不足"), ItemsDeploy::GetDeploy(kDiamond)->GetName()));
  if (const int ret = ChallengeSystem::RpcBuyDayCount(m_type); ret != 1)
    return Dbg::LogError(formatText("ChallengeSystem.RpcBuyDayCount error:{0}", ret));
  OnBought();
  close();
}

Task<> UIBuyCount::WatchAd() {
  const BusyGuard guard(m_busy);
  // A click while an earlier ad is still running ends here, and so does one after the last ad
  // offer was used.
  if (!guard || ChallengeSystem::GetAdBuyDayCount(m_type) <= 0) co_return;
  // An ad that ends with anything but Reward gives no attempt.
  if (co_await AdSystem::ShowAd(EAdScene::ChallengeCount, EAdType::Rewarded) != EAdBackCode::Reward) co_return;
  if (const int ret = ChallengeSystem::RpcAddCountByAd(m_type); ret != 1) {
    Dbg::LogError(formatText("ChallengeSystem.RpcAddCountByAd ret: {0}", ret));
    co_return;
  }
  OnBought();
}

void UIBuyCount::OnBought() {
  // The window can be closed while an ad is running. The attempt is granted all the same, so the
  // tip and the callback still follow, but the widgets must not be touched.
  if (!disposed) Refresh();
  UITips::Show(G::R("购买成功"), 2, true);
  m_onSuccess();
}
