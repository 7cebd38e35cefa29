// Sweep window: claims the rewards of a passed mission again, for stamina and without a battle.
#pragma once

#include "game/meta/data/enums.h"
#include "game/ui/model/popup_window.h"
#include "game/ui/model/refresh_trigger.h"

struct ItemChangeData;

struct UISweep : PopupWindow {
  static void Show(int missionItemId, EDifficult difficult);

  void Bind() override;
  void OnAwake(int missionItemId, EDifficult difficult);
  void OnUpdate(float deltaTime) override;

private:
  void Refresh();
  void RefreshArrows();
  void RefreshSweepsLeft();
  void RefreshRewards();
  void Step(int by); // selects the previous (-1) or next (1) passed mission
  void Sweep();
  void OnItemChange(const ItemChangeData& data);

  int m_missionItemId = 0, m_curIdx = 0; // the selected mission, and its index in m_allPassed
  EDifficult m_diff{};
  std::vector<int> m_allPassed; // item ids of the passed missions
  RefreshTrigger m_refreshTrigger;
  std::vector<std::shared_ptr<UIObject>> m_rewardIcons;
};
