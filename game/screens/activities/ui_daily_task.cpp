/*
 * Shows the daily tasks, the weekly activity bar with its reward icons and the time left until the
 * next refresh. OnAwake builds the icons and the task list once; after that the Refresh methods
 * only update what exists. OnUpdate polls DailyTaskSystem twice a second, and RefreshWeek brings
 * the weekly part up to date after a claim, a task change or a fired refresh trigger.
 */
#include "game/screens/activities/ui_daily_task.h"

#include "engine/base/text.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/data/module.h"
#include "game/meta/data/task_tables.h"
#include "game/meta/progression/daily_task_system.h"
#include "game/screens/city/city_modules.h"
#include "game/shell/dbg.h"
#include "game/shell/time_utils.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/motion/icon_hint_ani.h"
#include "game/ui/motion/tween_helper.h"
#include "game/ui/widgets/ui_reward_icon.h"
#include "game/ui/widgets/ui_reward_panel.h"

using namespace engine;

WINDOW(UIDailyTask, "UI/Lobby/UIDailyTask")
CITY_WINDOW(DailyTask, [] { UIDailyTask::Show(); })

namespace {

constexpr float kTimerInterval = 0.5f, kBarAnimationTime = 0.4f;

} // namespace

void UIDailyTask::Show(int) { G::UIManager->ShowWindow<UIDailyTask>(UILayer::view); }

void UIDailyTask::Bind() {
  PopupWindow::Bind();
  m_weekSlider = findSlider("Bg/Weekly/Slider");
  m_btnClaimWeekly = findButton("Bg/Weekly/Button_Claim");
  m_weeklyRedDot = findObject("Bg/Weekly/Button_Claim/RedPoint");
  m_remainingTime = findText("Bg/NextRefresh/LeftTime");
  m_btnClaimWeekly->clicks.add([this] { ClaimWeeklyRewards(); });
}

void UIDailyTask::OnAwake() {
  findText("Bg/Top/txt")->setText(ItemsDeploy::NameOf(static_cast<int>(EModule::DailyTask)));
  findText("Bg/Weekly/title")->setText(G::R("周活跃度"));
  findText("Bg/LeftTimeTitle")->setText(G::R("距离下次刷新时间"));
  m_btnClaimWeekly->setText(G::R("一键领取"));

  const Node iconGrid = findObject("Bg/Weekly/Grid")->node;
  for (const WeeklyRewardDeploy& row : WeeklyRewardDeploy::GetTable()) {
    const std::vector<ItemStruct> drops = row.GetDrops();
    // A row without drops has nothing to show as an icon. It gets no entry in m_weeklyIcons, which
    // is why each entry carries its row id.
    if (drops.empty()) continue;
    const auto icon = UIRewardIcon::Create(iconGrid, drops.front());
    m_weeklyIcons.push_back({row.id, icon, icon->root->node.getOrAdd<IconHintAni>()});
  }
  m_weekSlider->set(0); // RefreshWeek animates the bar from 0
  // The list must be set up before Fill. Claiming a task can change the weekly points, so its
  // callback refreshes the weekly part as well.
  m_tasks.Init(findObject("Bg/Scroll View/Viewport/Content"),
               {.From = UITaskItem::EFromType::DailyTask,
                .Claim = DailyTaskSystem::RpcGetDailyTaskReward,
                .Error = "RpcGetDailyTaskReward error, ret:",
                .OnClaimed = [this](const std::vector<ItemStruct>& rewards) {
                  UIRewardPanel::Show(rewards);
                  RefreshWeek();
                }});
  m_tasks.Fill(DailyTaskSystem::GetTaskList());
  RefreshWeek();
  RefreshTimer();
}

void UIDailyTask::OnUpdate(float deltaTime) {
  // Adds up frame times until half a second has passed, about 30 frames at 60 fps. RefreshTimer
  // sets the sum back to 0.
  if ((m_updateTimer += deltaTime) < kTimerInterval) return;
  RefreshTimer();
  // Update is called in a statement of its own, because inside the condition below a fired trigger
  // would skip it through the short circuit.
  const bool tasksChanged = m_tasks.Update(DailyTaskSystem::GetTaskList());
  if (m_refreshTrigger.Fired() || tasksChanged) RefreshWeek();
}

void UIDailyTask::RefreshTimer() {
  m_updateTimer = 0;
  const int64_t left = TimeUtils::GetDayEnd() - TimeUtils::GetTimeStampSec();
  // At 0 or below the old text stays, so no negative time appears around midnight.
  if (left > 0) m_remainingTime->setText(TimeUtils::FormatTime(left, "HH:mm:ss"));
}

void UIDailyTask::RefreshWeek() {
  const bool canGet = DailyTaskSystem::CheckCanGetWeeklyReward();
  m_weeklyRedDot->SetActive(canGet);
  m_btnClaimWeekly->SetEnable(canGet);
  const int maxPoints = WeeklyRewardDeploy::GetMaxNeed();
  // With 30 of 120 points the bar goes to 0.25, and 150 points are capped at 1 below. A maximum of
  // 0 counts as full, which avoids a division by zero. The casts keep the fraction, which an
  // integer division would drop.
  const float progress =
      maxPoints > 0 ? static_cast<float>(DailyTaskSystem::GetData().weekPt) / static_cast<float>(maxPoints) : 1;
  TweenHelper::DoSlider(m_weekSlider, std::min(progress, 1.0f), kBarAnimationTime);
  for (const WeeklyIcon& weekly : m_weeklyIcons) {
    // State 1 can be claimed and gets the red dot and the hint animation. State 2 is marked as
    // received. In other states all three marks are off.
    const int state = DailyTaskSystem::CheckWeelyCanGet(weekly.id);
    weekly.icon->SetGet(state == 2);
    weekly.icon->SetRed(state == 1);
    weekly.hint->EnableHint(state == 1);
  }
}

// One request claims the weekly rewards together. The panel shows what the result lists, and
// RefreshWeek then updates the marks and the button.
void UIDailyTask::ClaimWeeklyRewards() {
  if (!DailyTaskSystem::CheckCanGetWeeklyReward()) return;
  const RpcResult result = DailyTaskSystem::RpcGetWeeklyReward();
  if (result.Ret != 1)
    return Dbg::LogError(formatText("DailyTaskSystem.RpcGetWeeklyReward error, ret: {0}", result.Ret));
  UIRewardPanel::Show(result.Rewards);
  RefreshWeek();
}
