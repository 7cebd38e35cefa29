/*
 * Displays what the patrol has earned so far and pays it out on request. Refresh rebuilds the
 * window from PatrolSystem, while OnUpdate repeats just the cheap parts, the clock and the button
 * states, at two different rates. A successful claim goes through Refresh again, so icons, clock
 * and buttons change together.
 */
#include "game/screens/activities/ui_patrol.h"

#include "engine/base/text.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/data/module.h"
#include "game/meta/progression/patrol_system.h"
#include "game/screens/activities/ui_quick_patrol.h"
#include "game/screens/city/city_modules.h"
#include "game/shell/dbg.h"
#include "game/shell/time_utils.h"
#include "game/ui/formats/ui_helper.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/widgets/ui_reward_icon.h"
#include "game/ui/widgets/ui_reward_panel.h"

#include <algorithm>

using namespace engine;

WINDOW(UIPatrol, "UI/Lobby/UIPatrol")
CITY_WINDOW(Patrol, UIPatrol::Show)

namespace {

// The hourly rates are correct only while a full patrol lasts twelve hours, so change this value
// together with the maximum patrol time.
constexpr float kHourFactor = 1 / 12.0f; // one hour as a fraction of a full patrol
constexpr float kTimerInterval = 0.5f, kButtonInterval = 5;

// Returns the count of the first entry for the item, or 0 if there is none, so a missing reward
// reads as a rate of zero.
int countOf(const std::vector<ItemStruct>& rewards, EValueType item) {
  const auto reward = std::ranges::find(rewards, static_cast<int>(item), &ItemStruct::itemId);
  return reward == rewards.end() ? 0 : reward->ct;
}

} // namespace

void UIPatrol::Show() { G::UIManager->ShowWindow<UIPatrol>(UILayer::view); }

void UIPatrol::Bind() {
  PopupWindow::Bind();
  m_txtTimer = findText("Bg/Timer/Text");
  m_btnClaim = findButton("Bg/BtnClaim");
  m_btnClaim->clicks.add([this] { Claim(); });
  findButton("Bottom/BtnBack")->clicks.add([this] { close(); });
  findButton("Bg/BtnQuick")->clicks.add([] { UIQuickPatrol::Show(); });
}

void UIPatrol::OnAwake() {
  // Must run before Refresh, which reads the patrol state that this call may update.
  PatrolSystem::TryPatrolRefresh();
  findText("Bg/Title/Text")->setText(ItemsDeploy::GetDeploy(int(EModule::Patrol))->GetName());
  Refresh();
  GameEventCenter::Add(GameEvent::RefreshRedTip, this, &UIPatrol::OnRefreshRedTip);
}

void UIPatrol::Refresh() {
  const std::vector<ItemStruct> hourlyRewards = PatrolSystem::GetPatrolRewards(kHourFactor);
  const auto perHour = [&](EValueType item) {
    return formatText(G::R("{0}/小时"), UIHelper::doTransNumTo_K_M(countOf(hourlyRewards, item)));
  };
  findText("Bg/MaxTime")
      ->setText(formatText(G::R("最大巡逻时间: {0}小时"), PatrolSystem::GetMaxTime() / TimeUtils::HOUR));
  findText("Bg/Gold/Text")->setText(perHour(EValueType::Gold));
  findText("Bg/Exp/Text")->setText(perHour(EValueType::Exp));
  // Refresh also runs after a claim. Without closing the old icons, the grid would show them
  // beside the new ones.
  for (const auto& icon : m_rewardIcons) icon->close();
  m_rewardIcons.clear();
  for (const ItemStruct& reward : PatrolSystem::GetPatrolRewards(PatrolSystem::GetCurFactor()))
    m_rewardIcons.push_back(UIRewardIcon::Create(findRect("Bg/GridReward"), reward));
  RefreshTimer();
  RefreshButtons();
}

void UIPatrol::RefreshTimer() {
  const int64_t elapsed = TimeUtils::GetTimeStampSec() - PatrolSystem::GetPatrolData().lastTm;
  // The clock stops at the maximum: with a limit of 43200 seconds, 50000 elapsed seconds still
  // read 12:00:00.
  m_txtTimer->setText(TimeUtils::FormatTime(std::min<int64_t>(elapsed, PatrolSystem::GetMaxTime()), "HH:mm:ss"));
}

void UIPatrol::RefreshButtons() {
  m_btnClaim->SetEnable(PatrolSystem::CheckCanGetReward());
  findObject("Bg/BtnClaim/RedPoint")->SetActive(PatrolSystem::CheckFullTimeRed());
  findObject("Bg/BtnQuick/RedPoint")->SetActive(PatrolSystem::CheckQuickPatrolAdRed());
}

void UIPatrol::OnUpdate(float deltaTime) {
  m_updateTimer += deltaTime;
  m_updateTimer2 += deltaTime;
  if (m_updateTimer >= kTimerInterval) {
    // Dropping the overshoot is harmless, because the displayed time comes from the system clock
    // and not from this sum.
    m_updateTimer = 0;
    RefreshTimer();
  }
  if (m_updateTimer2 >= kButtonInterval) {
    m_updateTimer2 = 0;
    RefreshButtons();
  }
}

void UIPatrol::OnRefreshRedTip(EModule module) {
  if (module == EModule::Patrol) RefreshButtons();
}

void UIPatrol::Claim() {
  // The button state can be up to five seconds old, so the condition is checked again here.
  if (!PatrolSystem::CheckCanGetReward()) return;
  const RpcResult result = PatrolSystem::RpcGetReward();
  if (result.Ret != 1) return Dbg::LogError(formatText("PatrolSystem.RpcGetReward error, ret:{0}", result.Ret));
  UIRewardPanel::Show(result.Rewards);
  Refresh();
}
