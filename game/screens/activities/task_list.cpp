/*
 * Shows tasks as sorted rows and runs the claim of a single row. Init must come before Fill, which
 * needs the grid and the options. The owner decides through the options how a reward is claimed
 * and what happens afterwards.
 */
#include "game/screens/activities/task_list.h"

#include "engine/base/text.h"
#include "game/meta/progression/task_system.h"
#include "game/shell/dbg.h"

using namespace engine;

void TaskList::Init(Ref<UIElement> grid, Options options) {
  m_grid = grid;
  m_options = std::move(options);
}

void TaskList::Fill(const Records<TaskItemStruct>& tasks, bool showAni) {
  // Keeps the caller's order, not the sorted one. Otherwise Update would see a change whenever
  // sorting had moved a task.
  m_tasks = tasks;
  Records<TaskItemStruct> sorted = tasks;
  TaskSystem::SortList(sorted);
  const auto make = [this](const std::shared_ptr<TaskItemStruct>& task) {
    return UITaskItem::Create(m_grid->node, {task, m_options.From, [this](UITaskItem& row) { Claim(row); }});
  };
  m_rows.Fill(m_grid, std::move(sorted), make, showAni ? ListFillOptions{} : ListFillOptions{.animatedCount = 0});
}

bool TaskList::Update(const Records<TaskItemStruct>& tasks) {
  if (tasks == m_tasks) return false;
  Fill(tasks);
  return true;
}

void TaskList::Claim(UITaskItem& row) {
  const RpcResult result = m_options.Claim(row.Data->id);
  if (result.Ret != 1) return Dbg::LogError(formatText("{0}{1}", m_options.Error, result.Ret));
  for (const auto& entry : m_rows.Entries<UITaskItem>()) entry->Refresh(); // the reward may complete other tasks
  // Puts the claimed row last without sorting or filling the list again.
  row.root->node.toLast();
  m_options.OnClaimed(result.Rewards);
}
