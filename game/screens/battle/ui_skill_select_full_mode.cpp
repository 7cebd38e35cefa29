/*
 * Offers whole series of skills, one card each, and returns the chosen series or a reroll code. It
 * uses the same layout as the window for single skills, and takes the card turning and the reroll
 * button from the base class. Show returns a task that `answer` completes.
 */
#include "game/screens/battle/ui_skill_select_full_mode.h"

#include "game/scenes/fight_screens.h"
#include "game/screens/battle/ui_skill_select_label.h"
#include "game/shell/g.h"
#include "game/shell/hook.h"
#include "game/ui/model/ui_manager.h"

using namespace engine;

WINDOW(UISkillSelectFullMode, "UI/Battle/UISkillSelect")
HOOK(FightScreens::SkillSelectFullMode, UISkillSelectFullMode::Show)

Task<FullModeResult> UISkillSelectFullMode::Show(const std::shared_ptr<SceneFight>& fight,
                                                 const std::vector<std::vector<int>>& skillSeries, int,
                                                 int freeRerollsLeft, int adRerollsLeft) {
  const CompletionSource<FullModeResult> result;
  G::UIManager->ShowWindow<UISkillSelectFullMode>(UILayer::viewTop, fight, skillSeries, freeRerollsLeft, adRerollsLeft,
                                                  result);
  return result.task();
}

void UISkillSelectFullMode::OnAwake(const std::shared_ptr<SceneFight>& fight,
                                    const std::vector<std::vector<int>>& skillSeries, int freeRerollsLeft,
                                    int adRerollsLeft, const CompletionSource<FullModeResult>& result) {
  const auto answer = [this, result](const FullModeResult& chosen) {
    close();
    result.set(chosen);
  };
  // A chosen card returns code 1 with its series. The lambda copies the series, so the result
  // doesn't depend on the caller's vector.
  for (const std::vector<int>& series : skillSeries)
    m_cards.push_back(UISkillSelectLabel::CreateFullMode(m_grid, series, [=] { answer({1, series}); }));
  // Wraps the plain reroll code in a result with an empty series. The caller has to look at the
  // code before it uses the series.
  FlipThenOfferReroll(*fight, freeRerollsLeft, adRerollsLeft, [answer](int rerollCode) { answer({rerollCode, {}}); });
}
