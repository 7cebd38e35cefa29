/*
 * Supplies the season data for the shared reward track and adds a season timer and a reset.
 * OnAwake finds its widgets, brings the season up to date, lets Init fill the texts and then
 * creates one row per level of the reward table. Column numbers are cast straight to
 * EPassportType, so its values have to match the columns of the track. The PassportRefreshed event
 * makes the whole track read its state again.
 */
#include "game/screens/shop/ui_passport.h"

#include "engine/base/text.h"
#include "game/meta/data/module.h"
#include "game/meta/data/pass_tables.h"
#include "game/meta/shop/passport_system.h"
#include "game/meta/shop/purchase_system.h"
#include "game/screens/city/city_modules.h"
#include "game/screens/shop/ui_passport_buy.h"
#include "game/shell/time_utils.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/widgets/ui_dialog.h"
#include "game/ui/widgets/ui_tips.h"

#include <algorithm>

using namespace engine;

WINDOW(UIPassport, "UI/Lobby/UIPassport")
WINDOW(UIPassportItem, "UI/Comps/UIPassportItem")
CITY_WINDOW(Passport, UIPassport::Show)

namespace {

constexpr float kTimerInterval = 5;

} // namespace

void UIPassport::Show() { G::UIManager->ShowWindow<UIPassport>(UILayer::view); }

void UIPassport::OnAwake() {
  // These three have to be found before Init, which calls the overridden RefreshButtons, and that
  // uses all of them.
  m_timer = findText("Top2/Timer");
  m_btnClaim = findObject("Bottom/BtnClaim");
  m_btnReset = findObject("Bottom/BtnReset");
  const Ref<UIButton> reset = findButton("Bottom/BtnReset"), info = findButton("Bottom/BtnInfo");
  reset->setText(G::R("重置奖励"));
  reset->clicks.add([this] { return Reset(); });
  info->setText(G::R("查看特权"));
  info->clicks.add([] { UIPassportBuy::Show(EPassportType::High); });

  // Done before Init and Fill, so that buttons and levels are built from the current season.
  PassportSystem::TryRefreshPassport(); // starts a new season if the last one is over
  Init(EModule::Passport,
       G::R("消耗体力可以获得通行证经验提升等级") + "\n" + G::R("通行证有效期为30天,结束后需重新购买."));
  GameEventCenter::Add(GameEvent::PassportRefreshed, this, &UIPassport::RefreshIcons);
  std::vector<int> levels;
  for (const PassportRewardDeploy& row : PassportRewardDeploy::GetTable()) levels.push_back(row.id);
  Fill(std::move(levels), [](Node grid, int level) { return G::UIManager->ShowWidget<UIPassportItem>(grid, level); });
}

void UIPassport::OnUpdate(float deltaTime) {
  if ((m_updateTimer += deltaTime) >= kTimerInterval) RefreshTimer();
}

void UIPassport::RefreshTimer() {
  m_updateTimer = 0;
  int64_t left = PassportSystem::GetEndTime() - TimeUtils::GetTimeStampSec();
  // The season can end while the window is open. If a new one was started, the time is computed
  // again from its end; otherwise the negative value is shown as 0.
  if (left < 0 && PassportSystem::TryRefreshPassport() == 1)
    left = PassportSystem::GetEndTime() - TimeUtils::GetTimeStampSec();
  m_timer->setText(TimeUtils::GetLeftDay3(std::max<int64_t>(left, 0)));
}

void UIPassport::RefreshButtons() {
  UIRewardTrack::RefreshButtons();
  // Claiming and resetting exclude each other: the reset button takes the place of the claim
  // button once everything is claimed.
  const bool allClaimed = PassportSystem::checkGetAll();
  m_btnClaim->SetActive(!allClaimed);
  m_btnReset->SetActive(allClaimed);
  RefreshTimer();
}

UIRewardTrack::Offer UIPassport::GetOffer(int column) const {
  const auto type = static_cast<EPassportType>(column);
  const PassportDeploy* row = PassportDeploy::GetDeploy(type);
  // A column without a table row is reported as unlocked, which hides its buy button.
  if (!row || PassportSystem::CheckPurchased(type)) return {.isUnlocked = true};
  // A positive diamond price is shown as a plain number; otherwise the price of the store product
  // is used.
  return {.price = row->diamond > 0 ? toText(row->diamond) : PurchaseSystem::GetPrice(row->productId)};
}

void UIPassport::OnClickOffer(int column) { UIPassportBuy::Show(static_cast<EPassportType>(column)); }
RpcResult UIPassport::ClaimAll() { return PassportSystem::RpcGetAllReward(); }
// Returns whether to show a red dot.
bool UIPassport::NeedRedTips() const { return PassportSystem::NeedRedTips(); }

Task<> UIPassport::Reset() {
  const std::string question = G::R("1.重置奖励后将重新累计通行证经验, 并且升级所需经验翻倍.") + "\n" +
                               G::R("2.保留通行证, 但高级通行证需要重新购买.") + "\n" + G::R("是否继续?");
  // The order matters: if the player declines, || skips the reset request.
  if (!co_await UIDialog::Show(question) || PassportSystem::RpcResetAllReward() != 1) co_return;
  UITips::Show(G::R("已重置奖励"));
  // The player may have closed the window while the question was open. The reset is done by then,
  // but there is nothing left to refresh.
  if (!disposed) RefreshAll();
}

// ---- one level

UIRewardTrackItem::Cell UIPassportItem::GetCell(int column) const {
  const auto type = static_cast<EPassportType>(column);
  const PassportRewardDeploy* row = PassportRewardDeploy::GetDeploy(Id);
  return {.reward = row ? row->GetReward(type) : ItemStruct{},
          .isUnlocked = PassportSystem::CheckPurchased(type),
          .canGet = PassportSystem::CheckCanGet(Id, type),
          .hasGet = PassportSystem::CheckHasGet(Id, type)};
}

float UIPassportItem::GetProgress() const {
  const PassportRewardDeploy *row = PassportRewardDeploy::GetDeploy(Id),
                             *next = PassportRewardDeploy::GetDeploy(Id + 1);
  if (!row || !next) return kNoNextItem;
  // At least 1, so that two levels with equal needExp don't divide by zero.
  const float neededExp = static_cast<float>(std::max(next->needExp - row->needExp, 1));
  // With needExp 100 here, 300 at the next level and 150 exp, the result is 50 / 200 = 0.25.
  // Levels not yet reached give 0, completed ones 1.
  return std::clamp(static_cast<float>(PassportSystem::GetData().exp - row->needExp) / neededExp, 0.0f, 1.0f);
}

RpcResult UIPassportItem::Claim(int column) {
  return PassportSystem::RpcGetReward(static_cast<EPassportType>(column), Id);
}
