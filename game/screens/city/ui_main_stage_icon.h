// A mission at one difficulty: its boss, the player's progress and the rewards.
#pragma once

#include "game/ui/model/ui_object.h"

#include <vector>

struct UIRewardIcon;
enum class EDifficult : int;

struct UIMainStageIcon : UIObject {
  // `lockedBy` is the mission that unlocks this one, 0 if it is unlocked.
  static std::shared_ptr<UIMainStageIcon> Create(Node parent, int missionItemId, EDifficult difficult,
                                                 int lockedBy = 0);
  int MissionItemId() const { return m_missionItemId; }
  void Refresh();
  void SetModelVisible(bool visible); // fills the icon when it is first visible
  void AnimateProgress(float delay);  // animates the progress bar in ten steps

  void Bind() override;
  void OnAwake(int missionItemId, EDifficult difficult, int lockedBy);

private:
  void RefreshMonsterModels(bool passed);
  void RefreshFirstRewards();

  int m_missionItemId = 0, m_lockedBy = 0;
  EDifficult m_diff{};
  bool m_refreshed = false;
  Ref<UIText> m_name, m_bossStatusText, m_firstRewardTitle;
  Ref<UIImage> m_background, m_bossStatusIcon;
  Ref<UISlider> m_waveSlider; // the player's progress in the mission
  Ref<UIElement> m_modelSlot, m_firstReward;
  Node m_model;
  std::vector<std::shared_ptr<UIRewardIcon>> m_rewardIcons;
};

struct UIMainStageIconHard : UIMainStageIcon {}; // a mission at a higher difficulty, with its own template
