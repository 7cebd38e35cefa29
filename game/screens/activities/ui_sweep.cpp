/*
 * Keeps one selected mission and redraws the window around it. OnAwake and Step change the
 * selection and then refresh arrows and contents, whereas the timer and a change of power redraw
 * only the count, the buttons and the cost. RefreshSweepsLeft decides whether a sweep is possible
 * and disables or replaces the button, so Sweep itself checks only the power before it sends the
 * request.
 */
#include "game/screens/activities/ui_sweep.h"

#include "engine/base/text.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/progression/power_system.h"
#include "game/meta/progression/stage_system.h"
#include "game/meta/progression/sweep_system.h"
#include "game/meta/shop/passport_system.h"
#include "game/screens/city/ui_buy_power.h"
#include "game/screens/shop/ui_passport_buy.h"
#include "game/shell/dbg.h"
#include "game/shell/g.h"
#include "game/ui/formats/ui_color_helper.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/widgets/ui_reward_icon.h"
#include "game/ui/widgets/ui_reward_panel.h"
#include "game/ui/widgets/ui_tips.h"

#include <algorithm>

using namespace engine;

WINDOW(UISweep, "UI/Lobby/UISweep")

void UISweep::Show(int missionItemId, EDifficult difficult) {
  G::UIManager->ShowWindow<UISweep>(UILayer::view, missionItemId, difficult);
}

void UISweep::Bind() {
  PopupWindow::Bind();
  findButton("Bg/BtnOk")->clicks.add([this] { Sweep(); });
  findButton("Bg/BtnBuyPassport")->clicks.add([] { UIPassportBuy::Show(EPassportType::High); });
  findButton("Bg/BtnLeft")->clicks.add([this] { Step(-1); });
  findButton("Bg/BtnRight")->clicks.add([this] { Step(1); });
  // The choice between the sweep button and the offer of a pass depends on the state of the
  // passport, so the window is redrawn when that changes.
  GameEventCenter::Add(GameEvent::PassportRefreshed, this, &UISweep::Refresh);
  GameEventCenter::Add(GameEvent::OnItemChange, this, &UISweep::OnItemChange);
}

void UISweep::OnAwake(int missionItemId, EDifficult difficult) {
  m_missionItemId = missionItemId;
  m_diff = difficult;
  m_allPassed = StageSystem::GetAllPassedList(difficult);
  const auto it = std::ranges::find(m_allPassed, missionItemId);
  m_curIdx = it == m_allPassed.end() ? 0 : static_cast<int>(it - m_allPassed.begin());
  findText("Bg/Top/Text_Title")->setText(G::R("扫荡关卡"));
  findText("Bg/Desc2")->setText(G::R("预计奖励"));
  findButton("Bg/BtnOk")->setText(G::R("快速扫荡"));
  findButton("Bg/BtnBuyPassport")->setText(G::R("购买通行证"));
  RefreshArrows();
  Refresh();
}

void UISweep::OnUpdate(float) {
  if (m_refreshTrigger.Fired()) RefreshSweepsLeft();
}

void UISweep::Step(int by) {
  // Steps past either end are ignored. With three missions and index 2, a step of 1 gives 3, which
  // equals the size, so the selection stays. An empty list rejects each step.
  const int next = m_curIdx + by;
  if (next < 0 || next >= static_cast<int>(m_allPassed.size())) return;
  m_curIdx = next;
  m_missionItemId = m_allPassed[static_cast<std::size_t>(next)];
  RefreshArrows();
  Refresh();
}

void UISweep::RefreshArrows() {
  // The size is tested first because front() and back() must not be called on an empty list. With
  // a single mission there is nothing to step to, so both arrows are hidden.
  const bool severalMissions = m_allPassed.size() > 1;
  findObject("Bg/BtnLeft")->SetActive(severalMissions && m_missionItemId != m_allPassed.front());
  findObject("Bg/BtnRight")->SetActive(severalMissions && m_missionItemId != m_allPassed.back());
}

void UISweep::Refresh() {
  const ItemsDeploy* mission = ItemsDeploy::GetDeploy(m_missionItemId);
  // A mission without a table row gets an empty name; the rest of the window is still filled.
  const std::string name = mission ? mission->GetName() : "";
  findText("Bg/Desc")->setText(m_diff == EDifficult::Normal
                                   ? formatText(G::R("当前关卡:{0}"), name)
                                   : formatText(G::R("当前关卡:{0}({1})"), name, StageSystem::GetDiffName(m_diff)));
  RefreshSweepsLeft();
  RefreshRewards();
}

void UISweep::RefreshSweepsLeft() {
  const int left = SweepSystem::GetSweepLeftCount(), cost = SweepSystem::GetCostPower(m_diff);
  const bool unlimited = SweepSystem::CheckInfinity(), canSweep = unlimited || left > 0;
  findText("Bg/Left")->setText(unlimited  ? ""
                               : left > 0 ? formatText(G::R("今日剩余次数:{0}"), left)
                                          : RefreshTrigger::UsedUpText(G::R("今日次数已经用完")));
  // The pass is offered only once the sweeps are used up, and it then takes the place of the sweep
  // button. If no pass can be offered, the sweep button stays visible but disabled.
  const bool offersPass = !canSweep && TimeUtils::HAS_SERVER_SYNC && PassportSystem::CheckOpen();
  findButton("Bg/BtnOk")->SetActive(!offersPass);
  findButton("Bg/BtnOk")->SetEnable(canSweep);
  findObject("Bg/BtnBuyPassport")->SetActive(offersPass);
  findObject("Bg/BtnOk/RedPoint")->SetActive(SweepSystem::CheckCanSweep(cost));
  const int power = ItemsSystem::GetItemCount(EValueType::Power);
  // Only the amount owned is coloured. With 12 power and a cost of 5 the text reads 12/5, and the
  // 12 is marked as sufficient.
  findText("Bg/UICurrencyItem/Text")
      ->setText(UIColorHelper::AddGreenRedLabel(toText(power), power >= cost) + formatText("/{0}", cost));
}

void UISweep::RefreshRewards() {
  // This runs on each refresh, so the icons of the former selection are closed first; the new ones
  // would otherwise be added behind them.
  for (const auto& icon : m_rewardIcons) icon->close();
  m_rewardIcons.clear();
  for (const ItemStruct& item : SweepSystem::GetSweepReward(m_missionItemId, m_diff))
    m_rewardIcons.push_back(UIRewardIcon::Create(findObject("Bg/List/Viewport/Content")->node, item));
}

void UISweep::OnItemChange(const ItemChangeData& data) {
  if (data.item->itemId == static_cast<int>(EValueType::Power)) RefreshSweepsLeft();
}

void UISweep::Sweep() {
  // Without enough power no request is sent. The player gets the window for more power if buying
  // or an ad is possible, else just a tip.
  if (!ItemsSystem::hasEnoughItem(EValueType::Power, SweepSystem::GetCostPower(m_diff))) {
    if (PowerSystem::CheckCanBuyPower() == 1 || PowerSystem::CheckCanAdPower()) return UIBuyPower::Show();
    return UITips::Show(G::R("体力不足"));
  }
  const RpcResult result = SweepSystem::RpcSweep(m_missionItemId, m_diff);
  // Each result other than 1 counts as a failure: it is logged, and the window keeps its contents.
  // Only a success shows rewards and redraws the count and the power.
  if (result.Ret != 1) return Dbg::LogError(formatText("SweepSystem.RpcSweep error:{0}", result.Ret));
  UIRewardPanel::Show(result.Rewards);
  Refresh();
}
