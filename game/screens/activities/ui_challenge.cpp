/*
 * Runs the challenge window and its three tabs, each a page with two challenge panels. ChangePanel
 * is the one place that switches tabs: it activates the chosen page, slides its panels in, resets
 * the other pages and updates the buttons. Data is refreshed when a page is opened and when the
 * refresh trigger fires, and then just for the open page. Red dots are recomputed after both, and
 * also on RefreshRedTip events for one of the challenges.
 */
#include "game/screens/activities/ui_challenge.h"

#include "game/screens/activities/ui_panel_challenge_daily.h"
#include "game/screens/activities/ui_panel_challenge_endless.h"
#include "game/screens/activities/ui_panel_challenge_expedition.h"
#include "game/screens/activities/ui_panel_challenge_farm.h"
#include "game/screens/activities/ui_panel_challenge_slime.h"
#include "game/screens/city/city_modules.h"
#include "game/shell/g.h"
#include "game/shell/hook.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_screens.h"
#include "game/ui/motion/tween_helper.h"
#include "game/ui/motion/ui_ani_helper.h"
#include "game/ui/widgets/ui_tab_bottom.h"

using namespace engine;

WINDOW(UIChallenge, "UI/Lobby/UIChallenge")
CITY_WINDOW(Challenge, [] { UIChallenge::Show(UIChallenge::ETabType::Survivor); })

HOOK(UIScreens::Challenges, UIChallenge::ShowAgain)

namespace {
constexpr float kSlideFromX = 1500;
} // namespace

// ---- tabs

void ChallengePage::SetPanels(std::shared_ptr<ChallengePanel> first, std::shared_ptr<ChallengePanel> second) {
  // Reads the resting position while the panel is bound, before a slide moves it. Read during a
  // slide, it would be a point on the way, and OnSwitchOff would park the panel there.
  const auto makeCard = [](const std::shared_ptr<ChallengePanel>& panel) {
    return Card{panel, panel->root->node.anchoredPosition()};
  };
  m_cards = {makeCard(first), makeCard(second)};
}

// Refreshes before sliding, so the panels come in with current data.
void ChallengePage::OnSwitchOn() {
  Refresh();
  for (const Card& card : m_cards) UIAniHelper::doRightToLeft(kSlideFromX, card.panel->root->node);
}

// Stops a slide halfway and puts the panel at its resting place. Without this, a panel left at x =
// 700 during the slide would keep that offset. On a page that was never opened it changes nothing.
void ChallengePage::OnSwitchOff() {
  for (const Card& card : m_cards) {
    TweenHelper::Kill(card.panel->root->node);
    card.panel->root->node.setAnchoredPosition(card.position);
  }
}

void ChallengePage::Refresh() {
  for (const Card& card : m_cards) card.panel->Refresh();
}

bool ChallengePage::NeedRedTip() const { return m_cards[0].panel->NeedRedTip() || m_cards[1].panel->NeedRedTip(); }

void UIChallengeSurvivor::Bind() {
  SetPanels(bindWidget<UIPanelChallengeEndless>("Endless"), bindWidget<UIPanelChallengeSlime>("Slime"));
}
void UIChallengeDaily::Bind() {
  SetPanels(bindWidget<UIPanelChallengeDaily>("Daily"), bindWidget<UIPanelChallengeExpedition>("Expedition"));
}
void UIChallengeFarm::Bind() {
  SetPanels(bindWidget<UIPanelChallengeFarmBook>("Book"), bindWidget<UIPanelChallengeFarmGold>("Gold"));
}

// ---- the window

void UIChallenge::Show(ETabType tab) { G::UIManager->ShowWindow<UIChallenge>(UILayer::view, tab); }

// Two challenges share each tab, so Gold and Book both lead to Farm. None opens no window.
void UIChallenge::ShowAgain(EChallengeType played) {
  switch (played) {
  case EChallengeType::Gold:
  case EChallengeType::Book: return Show(ETabType::Farm);
  case EChallengeType::Expedition:
  case EChallengeType::Daily: return Show(ETabType::Daily);
  case EChallengeType::Slime:
  case EChallengeType::Endless: return Show(ETabType::Survivor);
  case EChallengeType::None: return;
  }
}

void UIChallenge::Bind() {
  findButton("Bottom/BtnBack")->clicks.add([this] { close(); });
  m_tabs = {{{ETabType::Survivor, bindWidget<UITabBottom>("Bottom/Tabs/Tab1"),
              bindWidget<UIChallengeSurvivor>("PanelSurvivor")},
             {ETabType::Daily, bindWidget<UITabBottom>("Bottom/Tabs/Tab2"), bindWidget<UIChallengeDaily>("PanelDaily")},
             {ETabType::Farm, bindWidget<UITabBottom>("Bottom/Tabs/Tab3"), bindWidget<UIChallengeFarm>("PanelFarm")}}};
}

void UIChallenge::OnAwake(ETabType tab) {
  // Matched to m_tabs by index, so both must keep the same order: Survivor, Daily, Farm.
  constexpr std::array names{"生存挑战", "日常挑战", "狩猎场"};
  for (std::size_t i = 0; i < m_tabs.size(); ++i)
    m_tabs[i].button->Refresh(G::R(names[i]), [this, type = m_tabs[i].type] { ChangePanel(type); });
  ChangePanel(tab);
  GameEventCenter::Add(GameEvent::RefreshRedTip, this, &UIChallenge::OnRefreshRedTip);
}

void UIChallenge::OnUpdate(float) {
  if (!m_refreshTrigger.Fired()) return; // a new day brings new attempts and rules
  // The hidden pages can wait, because ChangePanel refreshes a page when it is opened.
  for (const Tab& tab : m_tabs)
    if (tab.type == m_curTab) tab.page->Refresh();
  RefreshRedTips();
}

void UIChallenge::ChangePanel(ETabType tab) {
  // Clicking the open tab again must not replay the slide. m_curTab starts as None, so the first
  // call from OnAwake gets through.
  if (tab == m_curTab) return;
  m_curTab = tab;
  for (const Tab& each : m_tabs) {
    const bool on = each.type == tab;
    each.page->root->SetActive(on);
    on ? each.page->OnSwitchOn() : each.page->OnSwitchOff();
    each.button->SetIsOn(on);
  }
  RefreshRedTips();
}

void UIChallenge::RefreshRedTips() {
  // The open tab gets no dot, since its panels are in view already.
  for (const Tab& tab : m_tabs) tab.button->SetRed(tab.type != m_curTab && tab.page->NeedRedTip());
}

void UIChallenge::OnRefreshRedTip(EModule module) {
  // The event is sent for other modules too. Those are ignored, and the first match is enough
  // because RefreshRedTips updates all tabs.
  for (const EChallengeType type : {EChallengeType::Gold, EChallengeType::Book, EChallengeType::Slime,
                                    EChallengeType::Expedition, EChallengeType::Daily, EChallengeType::Endless})
    if (module == ChallengePanel::ModuleOf(type)) return RefreshRedTips();
}
