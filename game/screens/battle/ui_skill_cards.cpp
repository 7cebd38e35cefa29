/*
 * Turns skill cards over one by one and then reveals a single reroll button. Derived windows fill
 * m_cards first and then call FlipThenOfferReroll, which chooses the free or the ad button and
 * prepares it while it is still hidden.
 */
#include "game/screens/battle/ui_skill_cards.h"

#include "engine/base/text.h"
#include "game/scenes/scene_fight.h"
#include "game/screens/battle/ui_skill_select_label.h"
#include "game/screens/battle/watch_ad.h"
#include "game/shell/g.h"
#include "game/ui/motion/ui_ani_helper.h"

using namespace engine;

Task<> UISkillCards::FlipCards() {
  for (const auto& card : m_cards) {
    // Checked before each card, because the window may have closed during the wait.
    if (disposed) co_return;
    card->DoFlip();
    co_await wait(0.25f);
  }
}

void UISkillCardsReroll::Bind() {
  UISkillCards::Bind();
  m_btnFreeReroll = findButton("BtnFree");
  m_btnAdReroll = findButton("BtnReselect");
}

void UISkillCardsReroll::FlipThenOfferReroll(const SceneFight& fight, int freeRerollsLeft, int adRerollsLeft,
                                             Handler<int> onReroll) {
  // Free rerolls are used up first. With 0 free and 2 ad rerolls left, the ad button shows 2 and
  // its own total; with none of either, it appears disabled.
  const bool isFree = freeRerollsLeft > 0;
  const int left = isFree ? freeRerollsLeft : adRerollsLeft,
            total = isFree ? fight.FreeRerollTotal() : fight.AdRerollTotal();
  const Ref<UIButton> rerollButton = isFree ? m_btnFreeReroll : m_btnAdReroll;
  rerollButton->setText(formatText(G::R(isFree ? "免费重选({0}/{1})" : "重选({0}/{1})"), left, total));
  rerollButton->SetEnable(left > 0);
  if (isFree) rerollButton->clicks.set([onReroll] { onReroll(kFreeReselect); });
  else rerollButton->clicks.set([this, onReroll] { return WatchAdForReroll(onReroll); });
  // Both are hidden, including the chosen one, so the player can't reroll before the cards are
  // turned.
  m_btnFreeReroll->SetActive(false);
  m_btnAdReroll->SetActive(false);
  ShowRerollAfterFlip(rerollButton);
}

Task<> UISkillCardsReroll::ShowRerollAfterFlip(Ref<UIButton> button) {
  co_await FlipCards();
  if (disposed) co_return;
  button->SetActive(true);
  UIAniHelper::DoScaleOpen(button->node);
}

Task<> UISkillCardsReroll::WatchAdForReroll(Handler<int> onReroll) {
  // Without a completed ad, the callback isn't called and the window stays open for another
  // choice.
  if (co_await WatchAd(*this, EAdScene::SkillReselect)) onReroll(kAdReselect);
}
