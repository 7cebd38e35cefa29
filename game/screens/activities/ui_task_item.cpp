/*
 * Joins two sources into one row: the task's table supplies description, reward and target, the
 * player's data supplies progress and state. Create looks up the table row first and makes no
 * widget without one, so OnAwake can rely on m_row. Refresh redraws from Data, which is shared
 * with the caller, so a change made there shows after the next Refresh.
 */
#include "game/screens/activities/ui_task_item.h"

#include "engine/base/text.h"
#include "game/meta/data/package_tables.h"
#include "game/meta/data/task_tables.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/progression/task_system.h"
#include "game/shell/g.h"
#include "game/ui/formats/ui_helper.h"
#include "game/ui/model/ui_image.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/widgets/ui_reward_icon.h"

using namespace engine;

WINDOW(UITaskItem, "UI/Comps/UITaskItem")

namespace {

struct TaskInfo {
  const BaseTaskDeploy* row = nullptr;
  ItemStruct reward;
};

// The reward is read here, where the concrete table type is known; the result exposes just the
// base type. An unknown id gives a null row.
template<class Row> TaskInfo taskOf(int id) {
  const Row* row = Row::GetDeploy(id);
  return row ? TaskInfo{row, ItemsSystem::newStruct(row->reward1, row->count1)} : TaskInfo{};
}

TaskInfo taskOf(const UITaskItem::UITaskItemArgs& args) {
  switch (args.From) {
  case UITaskItem::EFromType::Achievement: return taskOf<AchievementDeploy>(args.data->id);
  case UITaskItem::EFromType::DailyTask: return taskOf<DailyTaskDeploy>(args.data->id);
  case UITaskItem::EFromType::NewbeeTask: return taskOf<NewbeeTaskListDeploy>(args.data->id);
  case UITaskItem::EFromType::Festival: return taskOf<FestivalTaskDeploy>(args.data->id);
  }
  return {};
}

} // namespace

std::shared_ptr<UITaskItem> UITaskItem::Create(Node parent, const UITaskItemArgs& args) {
  return taskOf(args).row ? G::UIManager->ShowWidget<UITaskItem>(parent, args) : nullptr;
}

void UITaskItem::Bind() {
  m_finishedBg = findObject("FinishedBg");
  m_claimedBg = findObject("GetBg");
  m_iconCheck = findObject("Icon_Check");
  m_slider = findSlider("Slider");
  m_progress = findText("Slider/FillMask/txt");
  m_btnClaim = findButton("BtnClaim");
}

void UITaskItem::OnAwake(const UITaskItemArgs& args) {
  Data = args.data;
  const TaskInfo task = taskOf(args);
  m_row = task.row;
  if (args.From == EFromType::NewbeeTask) findImage("")->SetSprite("ItemFrame03_Single_Red");
  if (args.From == EFromType::Festival) findImage("")->SetSprite("ItemFrame03_Single_Purple");
  findText("Name")->setText(TaskSystem::GetTaskDesc(*m_row));
  UIRewardIcon::Create(findObject("Grid")->node, task.reward);
  m_btnClaim->setText(G::R("领取"));
  // The handler is copied into the closure, because `args` is a reference that need not outlive
  // this call.
  m_btnClaim->clicks.add([this, onClick = args.OnClick] { onClick(*this); });
  Refresh();
}

void UITaskItem::Refresh() {
  // 1 means finished but not claimed, 2 claimed. With other values the button and both marks stay
  // hidden.
  const bool ready = Data->fin == 1, claimed = Data->fin == 2;
  m_finishedBg->SetActive(ready);
  m_btnClaim->SetActive(ready);
  m_claimedBg->SetActive(claimed);
  m_iconCheck->SetActive(claimed);
  // With 3 of 4 done the slider is set to 0.75. A target of 0 shows a full slider instead of
  // dividing by zero.
  m_slider->set(m_row->sum > 0 ? Data->p / static_cast<float>(m_row->sum) : 1);
  m_progress->setText(
      formatText("{0}/{1}", UIHelper::doTransNumTo_K_M(Data->p), UIHelper::doTransNumTo_K_M(m_row->sum)));
}
