// Counts the player's actions for all tasks, and updates their progress.
#pragma once

#include "engine/base/text.h"
#include "game/meta/data/meta_table.h"
#include "game/meta/progression/items_system.h"
#include "game/shell/dbg.h"

struct TaskSystem {
  // Reports an event to all lists of tasks. The meaning of param1 and param2 depends on the condition, for example the
  // level that a hero has reached.
  static void OnTaskEvent(ETaskCondition condition, int count, float param1 = 0, float param2 = 0);
  static void OnItemChange(const ItemChangeData& data);
  static void OnHeroLevelUp(int curLevel);
  static void OnHeroStarUp(int curStar);

  // Updates the progress of a task. Returns whether the event finished the task.
  static bool DoTaskEvent(const BaseTaskDeploy& row, TaskItemStruct& task, ETaskCondition condition, int count,
                          float param1, float param2);
  // Updates a list of tasks, whose table rows are of type Row. Returns the tasks that the event finished.
  template<class Row>
  static Records<TaskItemStruct> DoTaskEvents(const Records<TaskItemStruct>& tasks, ETaskCondition condition, int count,
                                              float param1, float param2) {
    Records<TaskItemStruct> finished;
    for (const auto& task : tasks) {
      if (task->fin > 0) continue;
      const Row* row = Row::GetDeploy(task->id);
      if (!row) Dbg::LogErrorOnce(engine::formatText("{0} has no row for saved task {1}", Row::TableName, task->id));
      else if (DoTaskEvent(*row, *task, condition, count, param1, param2)) finished.push_back(task);
    }
    return finished;
  }
  static std::string GetTaskDesc(const BaseTaskDeploy& row);
  // Sorts the list: first tasks with a reward to claim, then unfinished ones, last those whose reward is claimed.
  static void SortList(Records<TaskItemStruct>& list);
};
