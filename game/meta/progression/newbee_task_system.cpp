/*
 * Runs a timed event whose tasks are spread over days and whose points add up to a final reward.
 * Methods reach the state through GetData, which recomputes whether the event is running as soon
 * as the server time is known. OnTaskEvent passes the player's actions to TaskSystem together with
 * the event's tasks. In a task, a `fin` of 1 marks a reward that can be claimed and 2 a claimed
 * one. Claiming adds the task's points to `p`, which is compared with the goal of the final
 * reward.
 */
#include "game/meta/progression/newbee_task_system.h"

#include "game/meta/data/module.h"
#include "game/meta/data/player.h"
#include "game/meta/data/task_tables.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/progression/task_system.h"
#include "game/shell/dbg.h"
#include "game/shell/game_event.h"
#include "game/shell/time_utils.h"

#include <algorithm>
#include <set>
#include <utility>

namespace {

bool isFinalRewardReached() { return NewbeeTaskSystem::GetData().p >= NewbeeTaskDeploy::GetDeploy().needProgress; }

RpcResult grantRewards(const std::vector<ItemStruct>& rewards) {
  RpcResult result{1, ItemsSystem::addItems(EReason::NewbeeTask, rewards)};
  GameEventCenter::Send(GameEvent::RefreshRedTip, EModule::NewbeeTask);
  return result;
}

} // namespace

NewbeeTaskStruct& NewbeeTaskSystem::GetData() {
  NewbeeTaskStruct& event = Player::Get(&PlayerData::newbee);
  // Without a start time or a server time, the stored flag stays as it is.
  if (event.activeTime <= 0 || !TimeUtils::HAS_SERVER_SYNC) return event;
  // Also reactivates an event that ended too early because the device's clock was wrong.
  const bool active = !TimeUtils::HasElapsed(event.activeTime, NewbeeTaskDeploy::GetDeploy().timeLimit);
  // Saves only when the flag flips, because nearly every method here calls GetData.
  if (std::exchange(event.active, active) != active) Player::Save(false);
  return event;
}

// Starts the event for new players.
void NewbeeTaskSystem::Active() {
  NewbeeTaskStruct& event = GetData();
  // A second start would move the start time and so prolong the event. `active` isn't touched
  // here: GetData derives it from the start time.
  if (event.activeTime > 0) return Dbg::LogError("newbee task already active");
  event.activeTime = TimeUtils::GetStamp();
}

bool NewbeeTaskSystem::CheckValid() {
  const NewbeeTaskStruct& event = GetData();
  return event.active && event.activeTime > 0;
}

int64_t NewbeeTaskSystem::GetEndTime() { return GetData().activeTime + NewbeeTaskDeploy::GetDeploy().timeLimit; }

void NewbeeTaskSystem::OnTaskEvent(ETaskCondition condition, int count, float param1, float param2) {
  if (!GetData().active) return;
  // Day 0 selects the tasks of all days, so tasks of later days progress before their day comes.
  // NeedRedTipsDay hides their red dot until then.
  if (!TaskSystem::DoTaskEvents<NewbeeTaskListDeploy>(GetTaskList(0), condition, count, param1, param2).empty())
    GameEventCenter::Send(GameEvent::RefreshRedTip, EModule::NewbeeTask);
}

// ---- days

int NewbeeTaskSystem::GetCurrDayIndex() {
  // A start time ahead of the clock counts as day 1. With a limit of 7 days, 0 days passed give
  // day 1, and 10 days passed give min(11, 7) = 7.
  const int64_t daysPassed = std::max<int64_t>(TimeUtils::GetDaysSince(GetData().activeTime), 0);
  return static_cast<int>(std::min(daysPassed + 1, NewbeeTaskDeploy::GetDeploy().timeLimit / TimeUtils::DAY));
}

Records<TaskItemStruct> NewbeeTaskSystem::GetTaskList(int day) {
  Records<TaskItemStruct>& list = GetData().list;
  // The list is filled from the table only while it is empty, with one untouched task per row.
  if (list.empty()) {
    for (const NewbeeTaskListDeploy& row : NewbeeTaskListDeploy::GetTable())
      list.push_back(std::make_shared<TaskItemStruct>(TaskItemStruct{row.id, 0, 0}));
    Player::Save(false);
  }
  // Filters a copy of the list, so the record keeps its tasks. The copied pointers still lead to
  // the record's tasks, and callers change progress through them.
  Records<TaskItemStruct> tasks = list;
  std::erase_if(tasks, [=](const auto& task) {
    const NewbeeTaskListDeploy* row = NewbeeTaskListDeploy::GetDeploy(task->id);
    return !row || (day > 0 && row->day != day);
  });
  return tasks;
}

std::vector<int> NewbeeTaskSystem::GetDayList() {
  // The set sorts the days and drops duplicates: rows for days 2, 1, 2 give 1, 2.
  std::set<int> days;
  for (const NewbeeTaskListDeploy& row : NewbeeTaskListDeploy::GetTable()) days.insert(row.day);
  return {days.begin(), days.end()};
}

bool NewbeeTaskSystem::CheckAllFin(int day) {
  // Also true for a day without tasks.
  return std::ranges::all_of(GetTaskList(day), [](const auto& task) { return task->fin == 2; });
}

bool NewbeeTaskSystem::NeedRedTips() {
  if (!CheckValid()) return false;
  return (!GetData().get && isFinalRewardReached()) || std::ranges::any_of(GetDayList(), NeedRedTipsDay);
}

bool NewbeeTaskSystem::NeedRedTipsDay(int day) {
  return CheckValid() && day <= GetCurrDayIndex() &&
         std::ranges::any_of(GetTaskList(day), [](const auto& task) { return task->fin == 1; });
}

// ---- rewards

RpcResult NewbeeTaskSystem::RpcGetTaskReward(int id) {
  if (!CheckValid()) return {-4, {}};
  const Records<TaskItemStruct> tasks = GetTaskList(0);
  const auto task = std::ranges::find(tasks, id, [](const auto& task) { return task->id; });
  if (task == tasks.end()) return {-1, {}};
  if ((*task)->fin != 1) return {-2, {}};
  // The row exists, because GetTaskList has dropped tasks without one. The task is marked as
  // claimed before the grant, so that handlers of the red dot event see the new state.
  const NewbeeTaskListDeploy& row = *NewbeeTaskListDeploy::GetDeploy(id);
  (*task)->fin = 2;
  GetData().p += row.progress;
  return grantRewards(row.GetDrops());
}

RpcResult NewbeeTaskSystem::RpcGetFinalReward() {
  // Checked before the event's end, so a claimed reward still reports -3 when the event is over.
  if (GetData().get) return {-3, {}};
  if (!CheckValid()) return {-4, {}};
  if (!isFinalRewardReached()) return {-1, {}};
  GetData().get = true;
  const NewbeeTaskDeploy& row = NewbeeTaskDeploy::GetDeploy();
  return grantRewards({ItemsSystem::newStruct(row.rewardId, row.rewardCount)});
}
