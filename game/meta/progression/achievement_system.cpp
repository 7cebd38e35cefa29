/*
 * Keeps the progress of achievements in the player's data and pays their rewards.
 * GetAchievementList joins the table with the saved tasks and hands out shared pointers, so
 * changing a listed task changes the saved one. OnTaskEvent announces the tasks that TaskSystem
 * returns as finished, and the claim methods filter the list and pass it to grantRewards. A task's
 * fin is 1 while its reward can be claimed and 2 afterwards.
 */
#include "game/meta/progression/achievement_system.h"

#include "game/meta/data/module.h"
#include "game/meta/data/player.h"
#include "game/meta/data/task_tables.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/progression/logger.h"
#include "game/meta/progression/sdk.h"
#include "game/meta/progression/task_system.h"
#include "game/shell/game_event.h"

#include <algorithm>
#include <unordered_map>

namespace {

std::shared_ptr<TaskItemStruct> findTask(const Records<TaskItemStruct>& list, int id) {
  const auto found = std::ranges::find(list, id, [](const auto& task) { return task->id; });
  return found == list.end() ? nullptr : *found;
}

RpcResult grantRewards(const Records<TaskItemStruct>& finished) {
  if (finished.empty()) return {-1, {}};
  std::vector<ItemStruct> rewards;
  for (const auto& task : finished) {
    // With 2, the task no longer passes the fin == 1 filters, so its reward can't be claimed
    // twice.
    task->fin = 2;
    Lobby::Logger::LogAchievement("reward", task->id);
    // The row exists, because both claim methods take their tasks from GetAchievementList, which
    // goes through the table's rows.
    std::ranges::copy(AchievementDeploy::GetDeploy(task->id)->GetDrops(), std::back_inserter(rewards));
  }
  RpcResult result{1, ItemsSystem::addItems(EReason::Achievement, rewards)};
  GameEventCenter::Send(GameEvent::RefreshRedTip, EModule::Achievement);
  return result;
}

} // namespace

AchievementStruct& AchievementSystem::GetData() { return Player::Get(&PlayerData::achievement); }

Records<TaskItemStruct> AchievementSystem::GetAchievementList() {
  Records<TaskItemStruct>& savedTasks = GetData().list;
  std::unordered_map<int, std::shared_ptr<TaskItemStruct>> byId;
  for (const auto& task : savedTasks) byId.try_emplace(task->id, task);

  const std::size_t oldSize = savedTasks.size();
  Records<TaskItemStruct> list;
  for (const AchievementDeploy* row : AchievementDeploy::GetDeployList()) {
    // For a row without a saved task, operator[] inserts a null pointer, which the next line
    // replaces with a new task. Saved tasks without a row stay in the data but aren't returned.
    std::shared_ptr<TaskItemStruct>& task = byId[row->id];
    if (!task) task = savedTasks.emplace_back(std::make_shared<TaskItemStruct>(TaskItemStruct{row->id, 0, 0}));
    list.push_back(task);
  }
  // Callers that only read, such as NeedRedTips, also come through here, so it saves only if tasks
  // were added.
  if (savedTasks.size() > oldSize) Player::Save(false);
  return list;
}

void AchievementSystem::OnTaskEvent(ETaskCondition condition, int count, float param1, float param2) {
  for (const auto& task :
       TaskSystem::DoTaskEvents<AchievementDeploy>(GetAchievementList(), condition, count, param1, param2)) {
    GameEventCenter::Send(GameEvent::AchievementFinished, *task);
    Lobby::Sdk::SetAchievement(task->id);
    Lobby::Logger::LogAchievement("finish", task->id);
  }
}

bool AchievementSystem::RpcCheckAchievementFinished(int id) {
  // Searches the saved list directly and adds nothing to it; an id without a saved task counts as
  // unfinished.
  const auto task = findTask(GetData().list, id);
  return task && task->fin > 0;
}

bool AchievementSystem::NeedRedTips() {
  return std::ranges::any_of(GetAchievementList(), [](const auto& task) { return task->fin == 1; });
}

RpcResult AchievementSystem::RpcGetAchievementRewardOne(int id) {
  Records<TaskItemStruct> finished = GetAchievementList();
  // An unknown, unfinished or already claimed id leaves the list empty, which leads to -1.
  std::erase_if(finished, [=](const auto& task) { return task->id != id || task->fin != 1; });
  return grantRewards(finished);
}

RpcResult AchievementSystem::RpcGetAchievementReward() {
  Records<TaskItemStruct> finished = GetAchievementList();
  std::erase_if(finished, [](const auto& task) { return task->fin != 1; });
  return grantRewards(finished);
}
