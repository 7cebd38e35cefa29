// Achievement window: lists all achievements and claims their rewards.
#pragma once

#include "game/screens/activities/task_list.h"

struct UIAchievement : UIObject {
  static void Show();

  void Bind() override;
  void OnAwake();

private:
  void Refresh(bool showAni);
  void RefreshProgress();
  void ClaimAll();

  Ref<UIElement> m_claimRedDot;
  Ref<UIText> m_progressText;
  TaskList m_tasks;
};
