#include "game/meta/progression/newbee_task_system.h"

#include "game/meta/data/player.h"
#include "game/meta/data/task_tables.h"
#include "game/meta/progression/task_system.h"
#include "game/shell/dbg.h"
#include "game/shell/game_event.h"
#include "game/shell/time_utils.h"

NewbeeTaskStruct* NewbeeTaskSystem::GetData() {
  const PlayerData* data = Player::data();
  NewbeeTaskStruct* event = data ? data->newbee.get() : nullptr;
  const NewbeeTaskDeploy* row = NewbeeTaskDeploy::GetDeploy();
  if (event && row && event->active && event->activeTime > 0 &&
      TimeUtils::GetTimeStampSec() >= event->activeTime + row->timeLimit) {
    event->active = false;
    Player::Save(false);
  }
  return event;
}

void NewbeeTaskSystem::Active() {
  NewbeeTaskStruct* event = GetData();
  if (!event) return;
  if (event->activeTime > 0) return Dbg::LogError("newbee task already active");
  event->activeTime = TimeUtils::GetTimeStampSec();
}

bool NewbeeTaskSystem::CheckValid() {
  const NewbeeTaskStruct* event = GetData();
  return event && event->active && event->activeTime > 0;
}

void NewbeeTaskSystem::OnTaskEvent(ETaskCondition condition, int sum, float param1, float param2) {
  NewbeeTaskStruct* event = GetData();
  if (!event || !event->active) return;
  if (event->list.empty())
    for (const NewbeeTaskListDeploy& row : NewbeeTaskListDeploy::GetTable())
      event->list.push_back(std::make_shared<TaskItemStruct>(TaskItemStruct{row.id, 0, 0}));
  const Records<TaskItemStruct> tasks = event->list;
  for (const auto& task : tasks) {
    const NewbeeTaskListDeploy* row = NewbeeTaskListDeploy::GetDeploy(task->id);
    if (row && task->fin <= 0 && TaskSystem::DoTaskEvent(*row, *task, condition, sum, param1, param2))
      GameEventCenter::Send(GameEvent::RefreshRedTip, EModule::NewbeeTask);
  }
}
