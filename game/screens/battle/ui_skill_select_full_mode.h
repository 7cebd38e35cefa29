// Window in which the player chooses one of several series of skills. The hero learns the whole series.
#pragma once

#include "game/screens/battle/ui_skill_cards.h"

struct FullModeResult;

struct UISkillSelectFullMode : UISkillCardsReroll {
  static Task<FullModeResult> Show(const std::shared_ptr<SceneFight>& fight,
                                   const std::vector<std::vector<int>>& skillSeries, int chrId, int freeRerollsLeft,
                                   int adRerollsLeft);

  void OnAwake(const std::shared_ptr<SceneFight>& fight, const std::vector<std::vector<int>>& skillSeries,
               int freeRerollsLeft, int adRerollsLeft, const CompletionSource<FullModeResult>& result);
};
