/*
 * Runs the window of the newcomer tasks: a tab per day, the task list of the selected day, the
 * final hero reward and a countdown. OnAwake sets up the list first and then selects a day, and
 * from then on m_curSelDay decides which tasks are shown and updated. OnUpdate polls twice a
 * second for new task states and for the end of the event. Claims go through NewbeeTaskSystem, and
 * the final reward and the tab marks are then redrawn from its data.
 */
#include "game/screens/activities/ui_newbee_task.h"

#include "engine/base/text.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/data/module.h"
#include "game/meta/data/task_tables.h"
#include "game/meta/progression/newbee_task_system.h"
#include "game/screens/city/city_modules.h"
#include "game/shell/dbg.h"
#include "game/shell/time_utils.h"
#include "game/ui/formats/ui_helper.h"
#include "game/ui/model/ui_screens.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/widgets/ui_reward_panel.h"
#include "game/ui/widgets/ui_tab_day.h"

using namespace engine;

WINDOW(UINewbeeTask, "UI/Lobby/UINewbeeTask")
CITY_WINDOW(NewbeeTask, UINewbeeTask::Show)

namespace {

constexpr float kTimerInterval = 0.5f;

// Picks the day to open with. Days after the current one are not considered; if every day so far
// is finished, or none has begun, day 1 is chosen.
int firstUnfinishedDay() {
  for (int day = 1; day <= NewbeeTaskSystem::GetCurrDayIndex(); ++day)
    if (!NewbeeTaskSystem::CheckAllFin(day)) return day;
  return 1;
}

} // namespace

void UINewbeeTask::Show() { G::UIManager->ShowWindow<UINewbeeTask>(UILayer::view); }

void UINewbeeTask::Bind() {
  PopupWindow::Bind();
  m_slider = findSlider("Bg/Final/Slider");
  m_progress = findText("Bg/Final/Slider/FillMask/Text");
  m_claimedText = findText("Bg/Final/Text");
  m_remainingTime = findText("Bg/NextRefresh/LeftTime");
  m_btnOk = findButton("Bg/Final/BtnOk");
  m_btnOk->clicks.add([this] { ClaimFinalReward(); });
}

void UINewbeeTask::OnAwake() {
  findText("Bg/Top/Text_Title")->setText(ItemsDeploy::NameOf(static_cast<int>(EModule::NewbeeTask)));
  findText("Bg/Final/Txt")->setText(G::R("完成任务获得终极大奖"));
  findText("Bg/Name")->setText(G::R("距离活动结束:"));
  m_btnOk->setText(G::R("领取"));
  m_claimedText->setText(G::R("已领取"));
  const int hero = NewbeeTaskDeploy::GetDeploy().rewardId;
  UIHelper::CreateHeroModel(hero, findRect("Bg/Final/modelSlot"));
  findText("Bg/Final/Prize/Text")->setText(ItemsDeploy::NameOf(hero));
  findButton("Bg/Final/BtnInfo")->clicks.add([hero] { UIScreens::HeroInfo(hero); });
  // Init has to come before RefreshTabs below, which selects a day and thereby fills this list.
  m_tasks.Init(findObject("Bg/Scroll View/Viewport/Content"),
               {.From = UITaskItem::EFromType::NewbeeTask,
                .Claim = NewbeeTaskSystem::RpcGetTaskReward,
                .Error = "NewbeeTaskSystem.RpcGetTaskReward error, ret: ",
                .OnClaimed = [this](const std::vector<ItemStruct>& rewards) {
                  UIRewardPanel::Show(rewards);
                  RefreshFinal();
                  RefreshTabRed();
                }});
  RefreshTimer();
  RefreshFinal();
  RefreshTabs();
}

void UINewbeeTask::OnUpdate(float deltaTime) {
  // RefreshTimer sets the sum back to 0, which starts the next interval; the rest of this function
  // is skipped on the frames between.
  if ((m_updateTimer += deltaTime) < kTimerInterval) return;
  RefreshTimer();
  m_tasks.Update(NewbeeTaskSystem::GetTaskList(m_curSelDay));
  // When the trigger fires for the end time, validity is checked again: a window that is still
  // valid redraws its tabs, otherwise it closes.
  if (!m_refreshTrigger.Fired(NewbeeTaskSystem::GetEndTime())) return;
  if (NewbeeTaskSystem::CheckValid()) RefreshTabRed();
  else close();
}

void UINewbeeTask::RefreshTimer() {
  m_updateTimer = 0;
  const int64_t left = NewbeeTaskSystem::GetEndTime() - TimeUtils::GetTimeStampSec();
  m_remainingTime->setText(left > 0 ? TimeUtils::GetLeftDay(left) : G::R("已结束"));
}

void UINewbeeTask::RefreshFinal() {
  const int required = NewbeeTaskDeploy::GetDeploy().needProgress, current = NewbeeTaskSystem::GetData().p;
  const bool claimed = NewbeeTaskSystem::GetData().get;
  m_slider->SetActive(current < required);
  // A required progress of 0 counts as full and avoids the division. With 8 of 10 the bar stands
  // at 0.8; at 10 of 10 it is hidden and the claim button takes over until the reward is claimed.
  m_slider->set(required > 0 ? static_cast<float>(current) / static_cast<float>(required) : 1);
  m_progress->setText(formatText("{0}/{1}", current, required));
  m_btnOk->SetActive(!claimed && current >= required);
  m_claimedText->SetActive(claimed);
}

// ---- day tabs

void UINewbeeTask::RefreshTabs() {
  const Node row = findRect("Bg/Days");
  for (const int day : NewbeeTaskSystem::GetDayList()) {
    const auto tab = G::UIManager->ShowWidget<UITabDay>(row);
    tab->Refresh(formatText(G::R("第{0}天"), day), [this, day] { RefreshTaskItems(day); });
    m_tabDays.push_back({day, tab});
  }
  RefreshTaskItems(firstUnfinishedDay());
}

// Redraws selection and lock as well as the red dot. If today is day 3, the tabs from day 4 on are
// locked.
void UINewbeeTask::RefreshTabRed() {
  const int today = NewbeeTaskSystem::GetCurrDayIndex();
  for (const Day& day : m_tabDays) {
    day.tab->SetSelected(day.Idx == m_curSelDay);
    day.tab->SetLock(day.Idx > today);
    day.tab->SetRed(NewbeeTaskSystem::NeedRedTipsDay(day.Idx));
  }
}

void UINewbeeTask::RefreshTaskItems(int day) {
  // m_curSelDay starts at -1, so the first selection always gets through, and tapping the open tab
  // again does not refill the list.
  if (day == m_curSelDay) return;
  // Set before RefreshTabRed, which compares each tab with it to mark the selected one.
  m_curSelDay = day;
  RefreshTabRed();
  m_tasks.Fill(NewbeeTaskSystem::GetTaskList(day));
}

void UINewbeeTask::ClaimFinalReward() {
  const RpcResult result = NewbeeTaskSystem::RpcGetFinalReward();
  if (result.Ret != 1)
    return Dbg::LogError(formatText("NewbeeTaskSystem.RpcGetFinalReward error, ret: {0}", result.Ret));
  UIRewardPanel::Show(result.Rewards);
  RefreshFinal();
}
