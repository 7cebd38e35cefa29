// Achievement window: lists all achievements and claims their rewards.
#pragma once

#include "game/screens/activities/task_list.h"

struct UIAchievement : UIObject {
  static void Show();

  void Bind() override;
  void OnAwake();

private:
  void Refresh(bool showAni);
  void RefreshRed();
  void ClaimAll();

  Ref<UIElement> m_btnClaimRed;
  Ref<UIText> m_total;
  TaskList m_tasks;
};
