// Level-up: the player chooses one of three skills.
#pragma once

#include "game/screens/battle/ui_skill_cards.h"

struct UISkillSelect : UISkillCardsReroll {
  // Returns the chosen skill, or kFreeReselect or kAdReselect to draw other cards.
  static Task<int> Show(const std::shared_ptr<SceneFight>& fight, const std::vector<int>& skillIds, int chrId,
                        int freeRerollsLeft, int adRerollsLeft);

  void OnAwake(const std::shared_ptr<SceneFight>& fight, const std::vector<int>& skillIds, int chrId,
               int freeRerollsLeft, int adRerollsLeft, const CompletionSource<int>& result);
};
