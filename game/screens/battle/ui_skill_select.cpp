/*
 * Offers skill cards and returns one int for the player's choice. Show hands a completion source
 * to the window and returns its task; a card or the reroll button completes it through the same
 * `answer` function.
 */
#include "game/screens/battle/ui_skill_select.h"

#include "game/scenes/fight_screens.h"
#include "game/screens/battle/ui_skill_select_label.h"
#include "game/shell/g.h"
#include "game/shell/hook.h"
#include "game/ui/model/ui_manager.h"

using namespace engine;

WINDOW(UISkillSelect, "UI/Battle/UISkillSelect")
HOOK(FightScreens::SkillSelect, UISkillSelect::Show)

Task<int> UISkillSelect::Show(const std::shared_ptr<SceneFight>& fight, const std::vector<int>& skillIds, int chrId,
                              int freeRerollsLeft, int adRerollsLeft) {
  const CompletionSource<int> result;
  G::UIManager->ShowWindow<UISkillSelect>(UILayer::viewTop, fight, skillIds, chrId, freeRerollsLeft, adRerollsLeft,
                                          result);
  return result.task();
}

void UISkillSelect::OnAwake(const std::shared_ptr<SceneFight>& fight, const std::vector<int>& skillIds, int chrId,
                            int freeRerollsLeft, int adRerollsLeft, const CompletionSource<int>& result) {
  // Closes the window before the waiting caller gets the result. The cards and the button keep
  // copies of this function, since they call it after OnAwake has returned.
  const auto answer = [this, result](int chosen) {
    close();
    result.set(chosen);
  };
  for (const int skill : skillIds)
    m_cards.push_back(UISkillSelectLabel::Create(m_grid, fight, skill, chrId, [=] { answer(skill); }));
  // A reroll code takes the place of a skill id in the result, so the caller must check for the
  // codes first.
  FlipThenOfferReroll(*fight, freeRerollsLeft, adRerollsLeft, answer);
}
