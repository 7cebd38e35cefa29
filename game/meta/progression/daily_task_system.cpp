#include "game/meta/progression/daily_task_system.h"

#include "game/meta/data/player.h"
#include "game/meta/data/task_tables.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/progression/random_helper.h"
#include "game/meta/progression/task_system.h"
#include "game/shell/game_event.h"
#include "game/shell/time_utils.h"

namespace {

// One task after the other leaves the group, except the last: it fills all places that are left.
void draw(const DailyTaskGroupDeploy& group, Records<TaskItemStruct>& list) {
  std::vector<const DailyTaskDeploy*> rows = DailyTaskDeploy::GetListByGroup(group.id);
  std::erase_if(rows, [](const DailyTaskDeploy* row) {
    return row->needItemId > 0 && !ItemsSystem::hasEnoughItem(row->needItemId, 1);
  });
  for (int i = 0; i < group.count && !rows.empty(); ++i) {
    const int drawn = RandomHelper::RandomInt(0, static_cast<int>(rows.size()));
    list.push_back(std::make_shared<TaskItemStruct>(TaskItemStruct{rows[drawn]->id, 0, 0}));
    if (rows.size() > 1) rows.erase(rows.begin() + drawn);
  }
}

} // namespace

Records<TaskItemStruct> DailyTaskSystem::GetTaskList() {
  const PlayerData* data = Player::data();
  if (!data || !data->dailyTask || !ItemsSystem::hasEnoughItem(EModule::DailyTask, 1)) return {};
  TryRefreshDailyTask();
  return data->dailyTask->list;
}

void DailyTaskSystem::TryRefreshDailyTask() {
  DailyTaskStruct& tasks = *Player::data()->dailyTask;
  const int64_t now = TimeUtils::GetTimeStampSec();
  if (!TimeUtils::IsSameDayS(tasks.lastTm, now)) {
    tasks.list.clear();
    for (const DailyTaskGroupDeploy& group : DailyTaskGroupDeploy::GetTable()) draw(group, tasks.list);
    tasks.lastTm = now;
    Player::Save(false);
  }
  if (!TimeUtils::IsSameWeekS(tasks.weekTm, now)) {
    tasks.weekPt = 0;
    tasks.weekTm = now;
    tasks.weekGet.clear();
    Player::Save(false);
  }
}

void DailyTaskSystem::OnTaskEvent(ETaskCondition condition, int sum, float param1, float param2) {
  for (const auto& task : GetTaskList()) {
    const DailyTaskDeploy* row = DailyTaskDeploy::GetDeploy(task->id);
    if (row && task->fin <= 0 && TaskSystem::DoTaskEvent(*row, *task, condition, sum, param1, param2))
      GameEventCenter::Send(GameEvent::RefreshRedTip, EModule::DailyTask);
  }
}
