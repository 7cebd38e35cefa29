// A level more: one of three skills.
#pragma once

#include "game/screens/battle/ui_skill_cards.h"

struct UISkillSelect : UISkillCardsReroll {
  // The chosen skill, kFreeReselect or kAdReselect. The counts say how often he may still ask for other cards.
  static Task<int> Show(const std::shared_ptr<SceneFight>& fight, const std::vector<int>& skillIds, int chrId,
                        int freeCt, int adCt);

  void OnAwake(const std::shared_ptr<SceneFight>& fight, const std::vector<int>& skillIds, int chrId, int freeCt,
               int adCt, const CompletionSource<int>& back);
};
