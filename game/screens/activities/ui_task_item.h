// A row of a task list: description, progress and reward.
#pragma once

#include "game/meta/data/player_data.h"
#include "game/ui/model/ui_object.h"

struct BaseTaskDeploy;

struct UITaskItem : UIObject {
  enum class EFromType { Achievement, DailyTask, NewbeeTask, Festival }; // selects the table that describes the task
  struct UITaskItemArgs {
    std::shared_ptr<TaskItemStruct> data;
    EFromType From{};
    engine::Handler<UITaskItem&> OnClick; // called to claim the reward
  };
  // Returns null if the table no longer contains the task.
  static std::shared_ptr<UITaskItem> Create(Node parent, const UITaskItemArgs& args);

  std::shared_ptr<TaskItemStruct> Data;

  void Refresh();

  void Bind() override;
  void OnAwake(const UITaskItemArgs& args);

private:
  const BaseTaskDeploy* m_row = nullptr;
  Ref<UIElement> m_finishedBg, m_claimedBg, m_iconCheck;
  Ref<UISlider> m_slider; // progress of the task
  Ref<UIText> m_progress;
  Ref<UIButton> m_btnClaim;
};
