#include "game/meta/progression/achievement_system.h"

#include "game/meta/data/player.h"
#include "game/meta/data/task_tables.h"
#include "game/meta/progression/task_system.h"
#include "game/shell/game_event.h"

#include <algorithm>

namespace {

std::shared_ptr<TaskItemStruct> find(const Records<TaskItemStruct>& list, int id) {
  const auto found = std::ranges::find(list, id, [](const auto& task) { return task->id; });
  return found == list.end() ? nullptr : *found;
}

} // namespace

Records<TaskItemStruct> AchievementSystem::GetAchievementList() {
  PlayerData* data = Player::data();
  if (!data || !data->achievement) return {};
  Records<TaskItemStruct>& known = data->achievement->list;
  const std::size_t before = known.size();
  Records<TaskItemStruct> list;
  for (const AchievementDeploy* row : AchievementDeploy::GetDeployList()) {
    std::shared_ptr<TaskItemStruct> task = find(known, row->id);
    if (!task) task = known.emplace_back(std::make_shared<TaskItemStruct>(TaskItemStruct{row->id, 0, 0}));
    list.push_back(std::move(task));
  }
  if (known.size() > before) Player::Save(false);
  return list;
}

void AchievementSystem::OnTaskEvent(ETaskCondition condition, int sum, float param1, float param2) {
  for (const auto& task : GetAchievementList()) {
    const AchievementDeploy* row = AchievementDeploy::GetDeploy(task->id);
    if (row && task->fin == 0 && TaskSystem::DoTaskEvent(*row, *task, condition, sum, param1, param2))
      GameEventCenter::Send(GameEvent::AchievementFinished, *task);
  }
}

bool AchievementSystem::RpcCheckAchievementFinished(int id) {
  const PlayerData* data = Player::data();
  const auto task = data && data->achievement ? find(data->achievement->list, id) : nullptr;
  return task && task->fin > 0;
}
