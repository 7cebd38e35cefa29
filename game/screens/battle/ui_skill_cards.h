// Cards with skills, of which one is kept. They turn over one after another; at last comes the chance for others.
#pragma once

#include "game/ui/model/ui_object.h"

#include <vector>

struct SceneFight;
struct UISkillSelectLabel;

struct UISkillCards : UIObject {
  void Bind() override { m_grid = findRect("Grid"); }

protected:
  Task<> FlipCards(); // ends a moment after the last one has begun

  Node m_grid;
  std::vector<std::shared_ptr<UISkillSelectLabel>> m_cards;
};

// The choice may be drawn again, for free as long as that is left, then for a video.
struct UISkillCardsReroll : UISkillCards {
  void Bind() override;

protected:
  // `onOthers` gets kFreeReselect or kAdReselect.
  void FlipThenOfferReroll(const SceneFight& fight, int freeCt, int adCt, engine::Handler<int> onReroll);

private:
  Task<> ShowRerollAfterFlip(Ref<UIButton> button);
  Task<> WatchAdForReroll(engine::Handler<int> onReroll);

  Ref<UIButton> m_btnFree, m_btnReselect;
};
