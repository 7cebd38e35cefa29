// One of several whole series of skills, or others, for free or for a video.
#pragma once

#include "game/ui/model/ui_object.h"

#include <vector>

struct FullModeResult;
struct SceneFight;

struct UISkillSelectFullMode : UIObject {
  static Task<FullModeResult> Show(const std::shared_ptr<SceneFight>& fight,
                                   const std::vector<std::vector<int>>& skillIds, int chrId, int freeCt, int adCt);

  void Bind() override;
};
