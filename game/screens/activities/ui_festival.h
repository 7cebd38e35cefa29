// Festival window: a track of level rewards in three columns, and the daily tasks that give experience for these
// levels.
#pragma once

#include "game/meta/data/enums.h"
#include "game/screens/activities/task_list.h"
#include "game/ui/model/refresh_trigger.h"

enum class EModule : int;
struct UIFestivalBox;
struct UIScrollRect;

struct UIFestival : UIObject {
  static constexpr int HERO_ITEM_ID = 612, GUN_ITEM_ID = 516; // featured hero and gun

  static void Show(int = 0);

  void Bind() override;
  void OnAwake();
  void OnUpdate(float deltaTime) override;

private:
  void ShowTab(bool showTasks);
  void RefreshModels();
  Task<> FillRewards();
  void ScrollToNew(); // scrolls to the next reward to claim
  void OnRefreshRedTip(EModule module);
  void OnFestivalRefreshed();
  void RefreshDaily();
  void RefreshRedDots();
  void RefreshExp();
  void RefreshBtns(); // the buttons that sell the two paid columns
  void RefreshTimer();
  void OnTaskClaimed(const std::vector<ItemStruct>& rewards);
  void ClaimAll();

  Ref<UIText> m_timer, m_taskTimer, m_exp, m_level;
  Ref<UISlider> m_levelBar;
  Ref<UIElement> m_rewardGrid;
  Ref<UIScrollRect> m_scroll;
  ListFill m_icons; // rows of the reward track
  std::shared_ptr<UIFestivalBox> m_boxPanel;
  TaskList m_tasks;
  RefreshTrigger m_refreshTrigger;
  float m_updateTimer = 0;
};
