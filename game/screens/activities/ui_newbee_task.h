// Tasks for new players: one set for each day of their first week, and a hero for completing enough of them.
#pragma once

#include "game/screens/activities/task_list.h"
#include "game/ui/model/popup_window.h"
#include "game/ui/model/refresh_trigger.h"

struct UITabDay;

struct UINewbeeTask : PopupWindow {
  static void Show();

  void Bind() override;
  void OnAwake();
  void OnUpdate(float deltaTime) override;

private:
  void RefreshTimer();
  void RefreshFinal(); // the reward for completing enough tasks
  void RefreshTabs();
  void RefreshTabRed();
  void RefreshTaskItems(int day);
  void ClaimFinalReward();

  Ref<UISlider> m_slider; // progress towards the final reward
  Ref<UIText> m_progress, m_claimedText, m_remainingTime;
  Ref<UIButton> m_btnOk; // claims the final reward
  struct Day {
    int Idx = 0; // 1 for the first day
    std::shared_ptr<UITabDay> tab;
  };
  std::vector<Day> m_tabDays;
  TaskList m_tasks;
  int m_curSelDay = -1;
  RefreshTrigger m_refreshTrigger;
  float m_updateTimer = 0;
};
