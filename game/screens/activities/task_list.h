// A list of tasks in a window. Tasks with a reward to claim come first, claimed ones last.
#pragma once

#include "game/meta/data/item_struct.h"
#include "game/screens/activities/ui_task_item.h"
#include "game/ui/model/list_fill.h"

#include <string>

class TaskList {
public:
  using RewardHandler = engine::Handler<const std::vector<ItemStruct>&>;
  struct Options {
    UITaskItem::EFromType From{}; // where the tasks come from
    RpcResult (*Claim)(int id) = nullptr;
    std::string Error; // log text before the result code of a failed claim
    RewardHandler OnClaimed;
  };
  void Init(engine::Ref<UIElement> grid, Options options);

  void Fill(const Records<TaskItemStruct>& tasks, bool showAni = true);
  // Fills the list again if the tasks have changed, for example because a new day has begun. Returns whether they have
  // changed.
  bool Update(const Records<TaskItemStruct>& tasks);

private:
  void Claim(UITaskItem& row);

  engine::Ref<UIElement> m_grid;
  Options m_options;
  Records<TaskItemStruct> m_tasks;
  ListFill m_rows;
};
