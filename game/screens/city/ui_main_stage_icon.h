// A mission on one difficulty: whom it is about, how far the player came, and what it gives.
#pragma once

#include "game/ui/model/ui_object.h"

#include <vector>

struct UIRewardIcon;
enum class EDifficult : int;

struct UIMainStageIcon : UIObject {
  static std::shared_ptr<UIMainStageIcon> Create(Node parent, int missionItemId, EDifficult difficult);
  int MissionItemId() const { return m_missionItemId; }
  void Refresh();
  void SetModelVisible(bool visible); // the monster is made when it is first seen

  void Bind() override;
  void OnAwake(int missionItemId, EDifficult difficult);

private:
  int m_missionItemId = 0;
  EDifficult m_diff{};
};
