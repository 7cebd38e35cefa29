/*
 * Lets the player pick one talent from the latest draw and returns its id through a task. Refresh
 * builds a card for each drawn talent, lets the cards spin side by side, and makes them clickable
 * once the last has landed; DoSelect then completes the task. Redraws for diamonds or after an ad
 * meet in OnRedrawn, which starts Refresh again. The spins share m_skip, while m_busy blocks a
 * choice or a redraw as long as an ad runs.
 */
#include "game/screens/city/ui_talent_choose.h"

#include "engine/base/text.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/data/powerup_tables.h"
#include "game/meta/progression/random_helper.h"
#include "game/meta/progression/talent_system.h"
#include "game/meta/shop/ad_system.h"
#include "game/screens/city/ui_talent_icon.h"
#include "game/shell/busy_guard.h"
#include "game/shell/dbg.h"
#include "game/shell/g.h"
#include "game/shell/ui_sound.h"
#include "game/ui/formats/ui_helper.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/motion/ui_ani_helper.h"
#include "game/ui/widgets/ui_tips.h"

using namespace engine;

WINDOW(UITalentChoose, "UI/Lobby/UITalentChoose")

namespace {
constexpr int kStepsPerCard = 15; // the second card spins twice as long as the first, the third three times
constexpr float kStepTime = 0.02f;
} // namespace

Task<int> UITalentChoose::Show() {
  // The window keeps a copy of this source as m_answer, and DoSelect completes the returned task
  // through that copy.
  const CompletionSource<int> answer;
  G::UIManager->ShowWindow<UITalentChoose>(UILayer::viewTop, answer);
  return answer.task();
}

void UITalentChoose::Bind() {
  m_grid = findObject("Bg/Grid");
  m_mid = findObject("Bg/Mid");
  m_bottom = findObject("Bg/GridBtn");
  m_btnDiamond = findButton("Bg/GridBtn/BtnDiamond");
  m_btnAd = findButton("Bg/GridBtn/BtnAd");
  // Copying m_spinning instead of setting true means that a click after the animation can't cut
  // the next spin short.
  for (const char* path : {"Bg", "BtnBack"}) findButton(path)->clicks.add([this] { m_skip = m_spinning; });
  m_btnDiamond->clicks.add([this] { DrawForDiamonds(); });
  m_btnAd->clicks.add([this] { OnClickAd(); });
}

void UITalentChoose::OnAwake(const CompletionSource<int>& answer) {
  m_answer = answer;
  findText("Bg/Mid/Title")->setText(G::R("重新随机"));
  findText("Bg/Top/Text")->setText(G::R("选择一个强化项目"));
  RefreshBtn();
  Refresh();
  UIAniHelper::DoScaleOpen(findRect("Bg"));
}

void UITalentChoose::RefreshBtn() {
  UIHelper::SetPrice(m_btnDiamond, static_cast<int>(EValueType::Diamond), TalentCostDeploy::GetDeploy().diamond);
  m_btnAd->SetActive(m_curAdCount == 0);
}

Task<> UITalentChoose::Refresh() {
  m_spinning = true;
  // m_bottom holds both redraw buttons, so hiding it keeps the player from starting another redraw
  // during the spin.
  m_mid->SetActive(false);
  m_bottom->SetActive(false);
  for (const auto& icon : m_icons) icon->close();
  m_icons.clear();
  std::vector<Task<>> spins;
  for (const int id : TalentSystem::GetTalentLastRandom()) {
    m_icons.push_back(UITalentIcon::Create(m_grid->node, static_cast<ETalentId>(id), true));
    // The size is read after the push, so three cards get 15, 30 and 45 steps and land one after
    // another.
    spins.push_back(DoAni(m_icons.back(), kStepsPerCard * static_cast<int>(m_icons.size())));
  }
  for (const Task<>& spin : spins) co_await spin;
  // A leftover m_skip would end the spins of the next redraw at once.
  m_spinning = m_skip = false;
  if (disposed) co_return;
  for (const auto& part : {m_mid, m_bottom}) {
    part->SetActive(true);
    UIAniHelper::DoScaleOpen(part->node);
  }
  // The handlers come last so that a card can't be chosen while it still shows a passing talent.
  for (const auto& icon : m_icons)
    icon->AddBtnListener([this, id = static_cast<int>(icon->TalentId)] { DoSelect(id); });
}

// The icon is taken by value because the coroutine must keep it alive across its waits, even if
// m_icons is cleared.
Task<> UITalentChoose::DoAni(std::shared_ptr<UITalentIcon> icon, int steps) {
  const std::vector<const TalentDeploy*> all = TalentDeploy::GetDeployList();
  std::size_t shownIndex = static_cast<std::size_t>(RandomHelper::RandomInt(0, static_cast<int>(all.size())));
  for (int i = 0; i < steps && !m_skip; ++i) {
    // The modulo wraps the index: with 9 talents, a start at 8 goes on to 9 % 9 = 0.
    icon->RefreshFake(*all[++shownIndex % all.size()]);
    co_await wait(kStepTime);
    if (disposed) co_return;
  }
  // The result was fixed before the spin, so a skipped card lands on the same talent as one that
  // ran all its steps.
  icon->RefreshFakeToResult();
  co_await UIAniHelper::doStampBack(icon->root->node);
}

void UITalentChoose::DoSelect(int id) {
  if (m_busy) return; // waiting for an ad
  // After a failure the window stays open and the task unanswered, so the player can choose again.
  if (const int result = TalentSystem::RpcLearnTalent(id); result != 1)
    return Dbg::LogError(formatText("rpc learn talent error, ret:{0}", result));
  UISound::Play(EUISound::TalentLearn);
  close();
  m_answer.set(id);
}

// ---- new random talents

void UITalentChoose::DrawForDiamonds() {
  if (m_busy) return;
  const int result = TalentSystem::RpcRandomTalents(true, TalentSystem::OFFER_SIZE);
  if (result == -2)
    return UITips::Show(formatText(G::R("{0}不足"), ItemsDeploy::GetDeploy(int(EValueType::Diamond))->GetName()));
  OnRedrawn(result);
}

Task<> UITalentChoose::OnClickAd() {
  // The guard lasts until the coroutine ends, so it covers the whole ad.
  const BusyGuard guard(m_busy);
  if (!guard || co_await AdSystem::ShowAd(EAdScene::TalentRefresh, EAdType::Rewarded) != EAdBackCode::Reward) co_return;
  if (disposed) co_return;
  // Counted before OnRedrawn, whose RefreshBtn then hides the ad button.
  ++m_curAdCount;
  OnRedrawn(TalentSystem::RpcRandomAd(TalentSystem::OFFER_SIZE));
}

void UITalentChoose::OnRedrawn(int result) {
  if (result != 1) return Dbg::LogError(formatText("rpcRandomTalents error, ret:{0}", result));
  Refresh();
  RefreshBtn();
}
