/*
 * Offers single skills and, if there is one, a series that costs an ad, and reports the choice
 * through one completion source. `Ret` tells the caller what happened: 1 for a single skill in
 * SelectId, 2 for the series in SelectList, -1 for a reroll. The reroll button is set up here and
 * not by the base class, and it costs no ad.
 */
#include "game/screens/battle/ui_skill_select_first.h"

#include "engine/base/text.h"
#include "game/scenes/fight_screens.h"
#include "game/screens/battle/ui_skill_select_label.h"
#include "game/screens/battle/watch_ad.h"
#include "game/shell/g.h"
#include "game/shell/hook.h"
#include "game/ui/model/ui_manager.h"

using namespace engine;

WINDOW(UISkillSelectFirst, "UI/Battle/UISkillSelectFirst")
HOOK(FightScreens::SkillSelectFirst, UISkillSelectFirst::Show)

Task<UISkillSelectFirstData> UISkillSelectFirst::Show(const std::shared_ptr<SceneFight>& fight, int chrId,
                                                      const std::vector<int>& skills,
                                                      const std::vector<int>& seriesSkills, int reselectCount) {
  const CompletionSource<UISkillSelectFirstData> result;
  G::UIManager->ShowWindow<UISkillSelectFirst>(UILayer::viewTop, fight, chrId, skills, seriesSkills, reselectCount,
                                               result);
  return result.task();
}

void UISkillSelectFirst::OnAwake(const std::shared_ptr<SceneFight>& fight, int chrId, const std::vector<int>& skills,
                                 const std::vector<int>& seriesSkills, int reselectCount,
                                 const CompletionSource<UISkillSelectFirstData>& result) {
  // Every way out of the window goes through here: close first, then wake the caller with the
  // result.
  const auto answer = [this, result](const UISkillSelectFirstData& chosen) {
    close();
    result.set(chosen);
  };
  for (const int skill : skills)
    m_cards.push_back(
        UISkillSelectLabel::Create(m_grid, fight, skill, chrId, [=] { answer({.Ret = 1, .SelectId = skill}); }));
  // Captures a copy of the series, because the parameter is a reference and the card may be
  // pressed long after this call.
  const Handler<> takeSeries = [=] { answer({.Ret = 2, .SelectList = seriesSkills}); };
  if (!seriesSkills.empty())
    m_cards.push_back(UISkillSelectLabel::CreateFullMode(
        m_grid, seriesSkills, [this, takeSeries] { return WatchAdForSeries(takeSeries); }, true));
  // The task isn't awaited, so the reroll button below is ready while the cards are still turning.
  FlipCards();

  findObject("Bottom/UIBtnAd")->SetActive(false);
  const Ref<UIButton> rerollButton = findButton("Bottom/BtnReselect");
  // With no rerolls left, the button is hidden rather than disabled.
  rerollButton->SetActive(reselectCount > 0);
  rerollButton->setText(formatText(G::R("重选({0})"), reselectCount));
  rerollButton->clicks.set([answer] { answer({.Ret = -1}); });
}

Task<> UISkillSelectFirst::WatchAdForSeries(Handler<> onWatched) {
  // If the ad isn't completed, no answer is given, and the player can still take a single skill.
  if (co_await WatchAd(*this, EAdScene::SkillFirst)) onWatched();
}
