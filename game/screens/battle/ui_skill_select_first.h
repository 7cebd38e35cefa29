// Before the first monster: one of two skills, or a whole series for a video.
#pragma once

#include "game/ui/model/ui_object.h"

#include <vector>

struct SceneFight;
struct UISkillSelectFirstData;

struct UISkillSelectFirst : UIObject {
  // Without a series there is no card for one.
  static Task<UISkillSelectFirstData> Show(const std::shared_ptr<SceneFight>& fight, int chrId,
                                           const std::vector<int>& normals, const std::vector<int>& adList,
                                           int reselectCount);

  void Bind() override;
};
