// A level more: one of three skills, or other cards, for free or for a video.
#pragma once

#include "game/ui/model/ui_object.h"

#include <vector>

struct SceneFight;

struct UISkillSelect : UIObject {
  // The chosen skill, kFreeReselect or kAdReselect. The counts say how often he may still ask for other cards.
  static Task<int> Show(const std::shared_ptr<SceneFight>& fight, const std::vector<int>& skillIds, int chrId,
                        int freeCt, int adCt);

  void Bind() override;
};
