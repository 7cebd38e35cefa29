/*
 * Keeps the day's random tasks and the week's points in one saved record. GetTaskList brings both
 * up to date before it returns the tasks, and progress events, red dots and task claims go through
 * it. A task with fin 1 has a reward waiting, and claiming it sets fin to 2 and adds one weekly
 * point. The points unlock the weekly rewards, whose claimed ids are kept until the week changes.
 */
#include "game/meta/progression/daily_task_system.h"

#include "game/meta/data/module.h"
#include "game/meta/data/player.h"
#include "game/meta/data/task_tables.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/progression/logger.h"
#include "game/meta/progression/random_helper.h"
#include "game/meta/progression/talent_system.h"
#include "game/meta/progression/task_system.h"
#include "game/shell/game_event.h"
#include "game/shell/time_utils.h"

#include <algorithm>

namespace {

// Adds random tasks of the group to the list, each of them once. If the group has too few tasks, the last one is
// repeated.
void addRandomTasks(const DailyTaskGroupDeploy& group, Records<TaskItemStruct>& list) {
  std::vector<const DailyTaskDeploy*> rows = DailyTaskDeploy::GetListByGroup(group.id);
  const bool allTalentsMaxed = TalentSystem::IsAllMaxLevel(0);
  // Unsuitable tasks are removed before the draw, so they don't use up any of the group's count.
  // If none remain, the group adds nothing.
  std::erase_if(rows, [&](const DailyTaskDeploy* row) {
    return (row->needItemId > 0 && !ItemsSystem::hasEnoughItem(row->needItemId, 1)) ||
           (allTalentsMaxed && row->condition == ETaskCondition::Powerup);
  });
  for (int i = 0; i < group.count && !rows.empty(); ++i) {
    const int index = RandomHelper::RandomInt(0, static_cast<int>(rows.size()));
    list.push_back(std::make_shared<TaskItemStruct>(TaskItemStruct{rows[index]->id, 0, 0}));
    // The last row stays so that the count is still reached: a count of 3 with tasks A and B may
    // give B, A, A.
    if (rows.size() > 1) rows.erase(rows.begin() + index);
  }
}

} // namespace

DailyTaskStruct& DailyTaskSystem::GetData() { return Player::Get(&PlayerData::dailyTask); }

Records<TaskItemStruct> DailyTaskSystem::GetTaskList() {
  if (!ItemsSystem::hasEnoughItem(EModule::DailyTask, 1)) return {};
  TryRefreshDailyTask();
  return GetData().list;
}

void DailyTaskSystem::TryRefreshDailyTask() {
  DailyTaskStruct& tasks = GetData();
  if (TimeUtils::ResetIfElapsed(tasks.lastTm, EPeriod::Day)) {
    // Finished tasks whose reward was not claimed are dropped here too, while the weekly points
    // stay.
    tasks.list.clear();
    for (const DailyTaskGroupDeploy& group : DailyTaskGroupDeploy::GetTable()) addRandomTasks(group, tasks.list);
    // Completes login tasks immediately, because the player may have logged in before these tasks were added.
    TaskSystem::DoTaskEvents<DailyTaskDeploy>(tasks.list, ETaskCondition::Login, 1, 0, 0);
    Player::Save(false);
  }
  if (TimeUtils::ResetIfElapsed(tasks.weekTm, EPeriod::Week)) {
    tasks.weekPt = 0;
    tasks.weekGet.clear();
    Player::Save(false);
  }
}

void DailyTaskSystem::OnTaskEvent(ETaskCondition condition, int count, float param1, float param2) {
  for (const auto& task : TaskSystem::DoTaskEvents<DailyTaskDeploy>(GetTaskList(), condition, count, param1, param2)) {
    GameEventCenter::Send(GameEvent::RefreshRedTip, EModule::DailyTask);
    Lobby::Logger::LogDailyTask("finish", task->id);
  }
}

bool DailyTaskSystem::NeedRedTips() {
  // GetTaskList comes first and may start a new week, so the weekly check then sees the reset
  // points.
  return std::ranges::any_of(GetTaskList(), [](const auto& task) { return task->fin == 1; }) ||
         CheckCanGetWeeklyReward();
}

RpcResult DailyTaskSystem::RpcGetDailyTaskReward(int id) {
  const Records<TaskItemStruct> tasks = GetTaskList();
  // A repeated task shares its id with its copy. Testing fin as well skips the copy already
  // claimed and finds the one still waiting.
  const auto task = std::ranges::find_if(tasks, [=](const auto& task) { return task->id == id && task->fin == 1; });
  const DailyTaskDeploy* row = DailyTaskDeploy::GetDeploy(id);
  if (task == tasks.end() || !row) return {-1, {}};
  (*task)->fin = 2;
  GetData().weekPt += 1;
  RpcResult result{1, ItemsSystem::addItems(EReason::DailyTask, row->GetDrops())};
  Lobby::Logger::LogDailyTask("reward", id);
  GameEventCenter::Send(GameEvent::RefreshRedTip, EModule::DailyTask);
  return result;
}

// ---- weekly rewards

bool DailyTaskSystem::CheckCanGetWeeklyReward() {
  return WeeklyRewardDeploy::First([](const WeeklyRewardDeploy& row) { return CheckWeelyCanGet(row.id) == 1; });
}

bool DailyTaskSystem::CheckWeeklyRewardHasGet(int id) { return std::ranges::count(GetData().weekGet, id) > 0; }

// Returns the state of a weekly reward. -1: too few points, 1: can be claimed, 2: already claimed.
int DailyTaskSystem::CheckWeelyCanGet(int id) {
  const WeeklyRewardDeploy* row = WeeklyRewardDeploy::GetDeploy(id);
  // For a reward that needs 5 points, 4 points give -1 and 5 give 1, then 2 after the claim.
  if (!row || GetData().weekPt < row->needCount) return -1;
  return CheckWeeklyRewardHasGet(id) ? 2 : 1;
}

RpcResult DailyTaskSystem::RpcGetWeeklyReward() {
  std::vector<ItemStruct> rewards;
  // The list is complete before the loop adds to weekGet, which the filter reads. With 10 points
  // and rewards at 5, 10 and 15, one call claims the first two.
  for (const WeeklyRewardDeploy* row :
       WeeklyRewardDeploy::Where([](const WeeklyRewardDeploy& row) { return CheckWeelyCanGet(row.id) == 1; })) {
    GetData().weekGet.push_back(row->id);
    std::ranges::copy(row->GetDrops(), std::back_inserter(rewards));
  }
  if (rewards.empty()) return {-1, {}};
  RpcResult result{1, ItemsSystem::addItems(EReason::DailyTask, rewards)};
  GameEventCenter::Send(GameEvent::RefreshRedTip, EModule::DailyTask);
  return result;
}
