// What the player does, as tasks count it: one event for everything, and one rule for the progress of all tasks.
#pragma once

#include "engine/base/text.h"
#include "game/meta/data/meta_table.h"
#include "game/meta/progression/items_system.h"
#include "game/shell/dbg.h"

struct TaskSystem {
  // Tells all lists of tasks.
  static void OnTaskEvent(ETaskCondition condition, int sum, float param1 = 0, float param2 = 0);
  static void OnItemChange(const ItemChangeData& data);
  static void OnHeroLevelUp(int curLevel);
  static void OnHeroStarUp(int curStar);

  // Whether this finished the task.
  static bool DoTaskEvent(const BaseTaskDeploy& row, TaskItemStruct& task, ETaskCondition condition, int sum,
                          float param1, float param2);
  // The same for a list, whose rows have that class: those that this finished.
  template<class Row>
  static Records<TaskItemStruct> DoTaskEvents(const Records<TaskItemStruct>& tasks, ETaskCondition condition, int sum,
                                              float param1, float param2) {
    Records<TaskItemStruct> finished;
    for (const auto& task : tasks) {
      if (task->fin > 0) continue;
      const Row* row = Row::GetDeploy(task->id);
      if (!row) Dbg::LogErrorOnce(engine::formatText("{0} has no row for saved task {1}", Row::TableName, task->id));
      else if (DoTaskEvent(*row, *task, condition, sum, param1, param2)) finished.push_back(task);
    }
    return finished;
  }
  static std::string GetTaskDesc(const BaseTaskDeploy& row);
  static void SortList(Records<TaskItemStruct>& list); // what can be taken comes first, what has been taken last
};
