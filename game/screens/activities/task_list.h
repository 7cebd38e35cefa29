// The tasks of a window, first those whose reward can be taken. Taken ones go to the end.
#pragma once

#include "game/meta/data/item_struct.h"
#include "game/screens/activities/ui_task_item.h"
#include "game/ui/model/list_fill.h"

#include <string>

class TaskList {
public:
  using RewardHandler = engine::Handler<const std::vector<ItemStruct>&>;
  struct Options {
    UITaskItem::EFromType From{};
    RpcResult (*Claim)(int id) = nullptr;
    std::string Error; // for the log, before the result
    RewardHandler OnClaimed;
  };
  void Open(engine::Ref<UIElement> grid, Options options);

  void Fill(const Records<TaskItemStruct>& tasks, bool showAni = true);
  // Only when they are others than before: a day has begun, or another record has come.
  bool Update(const Records<TaskItemStruct>& tasks);

private:
  void Claim(UITaskItem& row);

  engine::Ref<UIElement> m_grid;
  Options m_options;
  Records<TaskItemStruct> m_tasks;
  ListFill m_rows;
};
