// Base classes for windows in which the player chooses one of several skill cards. The cards are turned over one by
// one.
#pragma once

#include "game/ui/model/ui_object.h"

#include <vector>

struct SceneFight;
struct UISkillSelectLabel; // a card with a skill, or with a series of skills

struct UISkillCards : UIObject {
  void Bind() override { m_grid = findRect("Grid"); }

protected:
  Task<> FlipCards(); // ends 0.25 s after the last card has begun to turn

  Node m_grid;
  std::vector<std::shared_ptr<UISkillSelectLabel>> m_cards;
};

// Adds a button to draw other cards: free while free rerolls are left, then for watching an ad.
struct UISkillCardsReroll : UISkillCards {
  void Bind() override;

protected:
  // Turns over the cards, then shows the reroll button. `onReroll` gets kFreeReselect or kAdReselect.
  void FlipThenOfferReroll(const SceneFight& fight, int freeRerollsLeft, int adRerollsLeft,
                           engine::Handler<int> onReroll);

private:
  Task<> ShowRerollAfterFlip(Ref<UIButton> button);
  Task<> WatchAdForReroll(engine::Handler<int> onReroll);

  Ref<UIButton> m_btnFreeReroll, m_btnAdReroll;
};
