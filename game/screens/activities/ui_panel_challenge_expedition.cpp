/*
 * Shows the expedition's region, its expected rewards, the ranking and the hero assigned to it.
 * Unlike a mode that asks for a hero at the start, the hero is chosen on the panel beforehand and
 * kept in ChallengeSystem. OnClickChangeHero stores the choice there, and ChooseHero and
 * RefreshHeroInfo read it back, so the panel holds no copy of its own.
 */
#include "game/screens/activities/ui_panel_challenge_expedition.h"

#include "engine/base/text.h"
#include "game/meta/progression/challenge_system.h"
#include "game/meta/progression/sdk.h"
#include "game/screens/city/ui_change_hero.h"
#include "game/screens/city/ui_hero_icon.h"
#include "game/shell/busy_guard.h"
#include "game/shell/g.h"
#include "game/shell/x_platform.h"
#include "game/ui/model/ui_screens.h"
#include "game/ui/model/ui_text.h"

using namespace engine;

bool UIPanelChallengeExpedition::NeedRedTip() const { return ChallengeSystem::NeedRed_Expedition(); }

std::vector<std::string_view> UIPanelChallengeExpedition::Rules() const {
  return {"1.进入战区展开远征，击败敌人可使远征进度+1，若挑战失败，则进度-1。", "2.远征进度越高，奖励数量随之提升。",
          "3.远征开始前需指派一名英雄参战。成功通关后，该英雄将累积疲劳度，每提升20%疲劳度, 则移动速度与伤害-20%。",
          "4.未参战的英雄随着战斗结束,疲劳度会降低. 若远征挑战失败，该英雄当前累积的疲劳度将被重置。",
          "5.远征每日拥有挑战次数上限，但仅在挑战失败时才会消耗次数。"};
}

std::string UIPanelChallengeExpedition::Title() const {
  const std::string region = formatText(G::R("(战区:{0})"), ChallengeSystem::GetData(Type).diff);
  return NameOf(Type) + (region.starts_with('(') ? " " : "") + region; // Full-width brackets need no space before them.
}

void UIPanelChallengeExpedition::Bind() {
  TriesPanel::Bind();
  findButton("Hero/BtnChangeHero")->clicks.add([this] { return OnClickChangeHero(); });
  findButton("Rank/BtnOk")->clicks.add([this] { return Lobby::Sdk::OpenRank(ChallengeSystem::GetRankName(Type)); });
}

void UIPanelChallengeExpedition::Refresh() {
  TriesPanel::Refresh();
  findText("Rewards/RewardTitle")->setText(G::R("预计奖励"));
  ShowRewardIcons("Rewards/Rewards", ChallengeSystem::GetData(Type).cacheRwd);
  findButton("Hero/BtnChangeHero")->setText(G::R("更换"));
  RefreshHeroInfo();
  RefreshRank(ChallengeSystem::GetRankName(Type));
  // Centres the start button, because this platform has no leaderboard button beside it.
  if (const Node start = findRect("Btns"); !XPlatform::isMobile())
    start.setAnchoredPosition({0, start.anchoredPosition().y});
}

void UIPanelChallengeExpedition::RefreshHeroInfo() {
  const int hero = ChallengeSystem::GetHeroId(Type);
  // The icon is bound once, on the first refresh; later refreshes hand the new hero to the same
  // widget, so its click handler is not added again.
  if (m_heroIcon) return m_heroIcon->Refresh(hero);
  m_heroIcon = bindWidget<UIHeroIcon>("Hero/UIHeroIcon", hero,
                                      Handler<int>([](int heroItemId) { UIScreens::HeroInfo(heroItemId); }),
                                      int{UIHeroIcon::Weak});
}

Task<> UIPanelChallengeExpedition::OnClickChangeHero() {
  const BusyGuard guard(m_busy);
  if (!guard || !IsUnlocked()) co_return;
  const int chosen = co_await UIChangeHero::Show(ChallengeSystem::GetHeroId(Type), false, true);
  // The choice is sent even if the panel was disposed of while the picker was open; just the
  // redraw below depends on the panel.
  ChallengeSystem::RpcChangeHero(Type, chosen);
  if (!disposed) RefreshHeroInfo();
}

// Answers at once with the stored hero, so no picker opens when the battle starts.
Task<int> UIPanelChallengeExpedition::ChooseHero() { co_return ChallengeSystem::GetHeroId(Type); }

// The hero argument is ignored, because the expedition's hero is already stored through
// RpcChangeHero.
int UIPanelChallengeExpedition::Enter(int, int gunItemId) { return ChallengeSystem::EnterExpedition(gunItemId); }
