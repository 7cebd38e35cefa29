// Daily tasks, and the weekly rewards for completing enough of them.
#pragma once

#include "game/screens/activities/task_list.h"
#include "game/ui/model/popup_window.h"
#include "game/ui/model/refresh_trigger.h"

struct UIRewardIcon;
struct IconHintAni;

struct UIDailyTask : PopupWindow {
  static void Show(int = 0);

  void Bind() override;
  void OnAwake();
  void OnUpdate(float deltaTime) override;

private:
  // Redraws the red dot, the claim button, the bar and the icons from DailyTaskSystem; it keeps no
  // state of its own.
  void RefreshWeek();
  void RefreshTimer();
  void ClaimWeeklyRewards();

  Ref<UISlider> m_weekSlider;
  Ref<UIButton> m_btnClaimWeekly;
  Ref<UIElement> m_weeklyRedDot;
  Ref<UIText> m_remainingTime;
  struct WeeklyIcon {
    int id = 0; // row of WeeklyRewardDeploy
    std::shared_ptr<UIRewardIcon> icon;
    Ref<IconHintAni> hint;
  };
  // Can be shorter than the WeeklyRewardDeploy table, so use the id and not the index to find a
  // row.
  std::vector<WeeklyIcon> m_weeklyIcons;
  TaskList m_tasks;
  RefreshTrigger m_refreshTrigger;
  // Seconds since RefreshTimer last ran.
  float m_updateTimer = 0;
};
