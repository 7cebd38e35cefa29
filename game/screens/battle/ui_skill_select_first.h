// Before the first monster: one of two skills, or a whole series for a video.
#pragma once

#include "game/screens/battle/ui_skill_cards.h"

struct UISkillSelectFirstData;

struct UISkillSelectFirst : UISkillCards {
  // Without a series there is no card for one. He may ask for other cards so often.
  static Task<UISkillSelectFirstData> Show(const std::shared_ptr<SceneFight>& fight, int chrId,
                                           const std::vector<int>& normals, const std::vector<int>& adList,
                                           int reselectCount);

  void OnAwake(const std::shared_ptr<SceneFight>& fight, int chrId, const std::vector<int>& normals,
               const std::vector<int>& adList, int reselectCount, const CompletionSource<UISkillSelectFirstData>& back);

private:
  Task<> WatchForSeries(engine::Handler<> onWatched);
};
