// What the player does, as tasks count it: one event for everything, and one rule for the progress of all tasks.
#pragma once

#include "game/meta/data/meta_table.h"
#include "game/meta/progression/items_system.h"

struct TaskSystem {
  // Tells all lists of tasks.
  static void OnTaskEvent(ETaskCondition condition, int sum, float param1 = 0, float param2 = 0);
  static void OnItemChange(const ItemChangeData& data);

  // Whether this finished the task.
  static bool DoTaskEvent(const BaseTaskDeploy& row, TaskItemStruct& task, ETaskCondition condition, int sum,
                          float param1, float param2);
  static std::string GetTaskDesc(const BaseTaskDeploy& row);
};
