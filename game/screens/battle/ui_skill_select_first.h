// Start of a battle: the player chooses one of two skills, or a whole series of skills for watching an ad.
#pragma once

#include "game/screens/battle/ui_skill_cards.h"

struct UISkillSelectFirstData;

struct UISkillSelectFirst : UISkillCards {
  // The player can learn the whole series for watching an ad. If the series is empty, there is no card for it.
  // `reselectCount` is the number of rerolls left.
  static Task<UISkillSelectFirstData> Show(const std::shared_ptr<SceneFight>& fight, int chrId,
                                           const std::vector<int>& skills, const std::vector<int>& seriesSkills,
                                           int reselectCount);

  void OnAwake(const std::shared_ptr<SceneFight>& fight, int chrId, const std::vector<int>& skills,
               const std::vector<int>& seriesSkills, int reselectCount,
               const CompletionSource<UISkillSelectFirstData>& result);

private:
  Task<> WatchAdForSeries(engine::Handler<> onWatched);
};
