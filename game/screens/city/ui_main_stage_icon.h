// A mission on one difficulty, as a market stall: whom it is about, how far the player came, and what it gives.
#pragma once

#include "game/ui/model/ui_object.h"

#include <vector>

struct UIRewardIcon;
enum class EDifficult : int;

struct UIMainStageIcon : UIObject {
  // One that is still locked says which mission opens it.
  static std::shared_ptr<UIMainStageIcon> Create(Node parent, int missionItemId, EDifficult difficult,
                                                 int lockedBy = 0);
  int MissionItemId() const { return m_missionItemId; }
  void Refresh();
  void SetModelVisible(bool visible); // a stall is set up when it is first seen
  void AnimateProgress(float delay);  // one after the other, as far as the player came

  void Bind() override;
  void OnAwake(int missionItemId, EDifficult difficult, int lockedBy);

private:
  void RefreshMonsterModels(bool passed);
  void RefreshFirstRewards();

  int m_missionItemId = 0, m_lockedBy = 0;
  EDifficult m_diff{};
  bool m_refreshed = false;
  Ref<UIText> m_name, m_targetTitle, m_firstRewardTitle;
  Ref<UIImage> m_scene, m_target;
  Ref<UISlider> m_waveSlider;
  Ref<UIElement> m_modelSlot, m_firstReward;
  Node m_model;
  std::vector<std::shared_ptr<UIRewardIcon>> m_rewardIcons;
};

struct UIMainStageIconHard : UIMainStageIcon {};
