#include "game/screens/battle/ui_skill_cards.h"

#include "engine/base/text.h"
#include "game/scenes/scene_fight.h"
#include "game/screens/battle/ui_skill_select_label.h"
#include "game/screens/battle/watch_ad.h"
#include "game/shell/g.h"
#include "game/ui/motion/ui_ani_helper.h"

using namespace engine;

Task<> UISkillCards::TurnOver() {
  for (const auto& card : m_cards) {
    if (disposed) co_return;
    card->DoFlip();
    co_await wait(0.25f);
  }
}

void UISkillCardsReroll::Bind() {
  UISkillCards::Bind();
  m_btnFree = findButton("BtnFree");
  m_btnReselect = findButton("BtnReselect");
}

void UISkillCardsReroll::Deal(const SceneFight& fight, int freeCt, int adCt, Handler<int> onOthers) {
  const bool free = freeCt > 0;
  const int left = free ? freeCt : adCt, total = free ? fight.FreeRerollTotal() : fight.AdRerollTotal();
  const Ref<UIButton> others = free ? m_btnFree : m_btnReselect;
  others->setText(formatText(G::R(free ? "免费重选({0}/{1})" : "重选({0}/{1})"), left, total));
  others->SetEnable(left > 0);
  if (free) others->clicks.set([onOthers] { onOthers(kFreeReselect); });
  else others->clicks.set([this, onOthers] { return WatchForOthers(onOthers); });
  m_btnFree->SetActive(false);
  m_btnReselect->SetActive(false);
  Offer(others);
}

Task<> UISkillCardsReroll::Offer(Ref<UIButton> others) {
  co_await TurnOver();
  if (disposed) co_return;
  others->SetActive(true);
  UIAniHelper::DoScaleOpen(others->node);
}

Task<> UISkillCardsReroll::WatchForOthers(Handler<int> onOthers) {
  if (co_await WatchAd(*this, EAdScene::SkillReselect)) onOthers(kAdReselect);
}
