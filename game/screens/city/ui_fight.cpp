/*
 * Lets the player scroll through the missions and shows the controls that fit the selected one.
 * Automatic moves and the arrows go through DoSwitchTo, which waits a frame and then scrolls; when
 * the scroll view reports the new index, OnSelected rebuilds the controls, and a drag hides them
 * again. An index of the scroll view is also an index into `m_stageItems`, and `m_unlockedCount`
 * separates the playable missions from a locked one at the end. The base class must be bound and
 * awakened first, as Bind and OnAwake do here.
 */
#include "game/screens/city/ui_fight.h"

#include "engine/base/text.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/data/module.h"
#include "game/meta/data/player.h"
#include "game/meta/data/stage_tables.h"
#include "game/meta/progression/fight_system.h"
#include "game/meta/progression/gun_system.h"
#include "game/meta/progression/hero_system.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/progression/power_system.h"
#include "game/meta/progression/stage_system.h"
#include "game/meta/progression/sweep_system.h"
#include "game/screens/activities/ui_sweep.h"
#include "game/screens/city/city_modules.h"
#include "game/screens/city/ui_attr_panel.h"
#include "game/screens/city/ui_buy_power.h"
#include "game/screens/city/ui_change_gun.h"
#include "game/screens/city/ui_change_hero.h"
#include "game/screens/city/ui_floating_tips_power.h"
#include "game/screens/city/ui_gun_icon.h"
#include "game/screens/city/ui_hero_icon.h"
#include "game/screens/city/ui_main_stage_icon.h"
#include "game/screens/city/ui_mission_word.h"
#include "game/shell/busy_guard.h"
#include "game/shell/dbg.h"
#include "game/ui/formats/ui_color_helper.h"
#include "game/ui/model/ui_screens.h"
#include "game/ui/model/ui_scroll_rect.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/motion/tween_helper.h"
#include "game/ui/motion/ui_ani_helper.h"
#include "game/ui/widgets/ui_reward_panel.h"

#include <algorithm>

using namespace engine;

WINDOW(UIFight, "UI/Lobby/Maincity/UIFight")
CITY_PAGE(Battle, UIFight)

namespace {
// The scroll time is also used for the progress animation of the mission, so that both end
// together.
constexpr float kScrollTime = 0.2f, kHideTime = 0.1f;
constexpr float kWordsXBesideReward = -112;
} // namespace

void UIFight::Bind() {
  UIFightBase::Bind();
  m_btnStart = findButton("BtnStart");
  m_btnGetFirstReward = findButton("BtnGetReward");
  m_btnRematch = findButton("BtnRematch");
  m_btnLeft = findButton("BtnArrowLeft");
  m_btnRight = findButton("BtnArrowRight");
  m_sweepRoot = findRect("Sweep");
  m_sweepTips = findRect("SweepTips");
  m_wordRoot = findRect("WordsRoot");
  // OnDragged and HideMissionControls reach only the nodes in this array. A new control of the
  // mission needs an entry here and a larger array in the header, or it stays on screen when the
  // mission changes.
  m_missionControls = {m_btnStart->node,   m_btnGetFirstReward->node,
                       m_btnRematch->node, m_btnLeft->node,
                       m_btnRight->node,   m_sweepRoot,
                       m_sweepTips,        m_wordRoot};

  m_curHeroIcon = bindWidget<UIHeroIcon>("CurrPanel/UIHeroIcon");
  m_curGunIcon = bindWidget<UIGunIcon>("CurrPanel/UIGunIcon");
  m_btnChangeHero = findButton("CurrPanel/BtnChangeHero");
  m_btnChangeGun = findButton("CurrPanel/BtnChangeGun");

  m_stateScroll = findScrollRect("ScrollRect");
  m_gridStage = m_stateScroll->content;

  m_btnSweep = findButton("Sweep/BtnSweep");
  m_btnSweepRed = findObject("Sweep/BtnSweep/RedPoint");
  m_btnSweepCost = findText("Sweep/BtnSweep/Icon/Power");
  m_txtPower = findText("Sweep/UICurrencyItem/Text");
  m_sweepTipsRed = findObject("SweepTips/RedPoint");
}

void UIFight::OnAwake() {
  UIFightBase::OnAwake();
  m_btnStart->setText(G::R("开始战斗"));
  m_btnGetFirstReward->setText(G::R("领取"));
  m_btnRematch->setText(G::R("再次挑战"));
  m_btnChangeHero->setText(G::R("更换"));
  m_btnChangeGun->setText(G::R("更换"));
  m_btnSweep->setText(G::R("扫荡"));
  findText("SweepTips/Text")->setText(G::R("扫荡"));

  for (const Ref<UIButton>& button : {m_btnStart, m_btnRematch})
    button->clicks.add([=, this] {
      if (EnterSelectedMission()) button->clicks.clear(); // prevents a second battle if the button is pressed again
    });
  m_btnGetFirstReward->clicks.add([this] { ClaimFirstReward(); });
  // The arrows need no range check: RefreshArrows shows the left one only above index 0, and the
  // right one only if another unlocked mission follows.
  m_btnLeft->clicks.add([this] { DelaySwitchToIdx(true, m_stateScroll->SelectIndex() - 1); });
  m_btnRight->clicks.add([this] { DelaySwitchToIdx(true, m_stateScroll->SelectIndex() + 1); });
  m_btnSweep->clicks.add([this] {
    if (const auto stage = SelectedStage()) UISweep::Show(stage->MissionItemId(), CurDiff());
  });
  findButton("SweepTips/Btn")->clicks.add([this] {
    // At index 0 there is no earlier mission to scroll to.
    if (m_stateScroll->SelectIndex() > 0) DelaySwitchToSweep(true);
  });
  findButton("Sweep/UICurrencyItem/Bg")->clicks.add([] { UIFloatingTipsPower::Show(); });
  findButton("Sweep/UICurrencyItem/Button")->clicks.add([] { UIBuyPower::Show(); });

  m_btnChangeHero->clicks.add([this] { ChangeHero(); });
  m_btnChangeGun->clicks.add([this] { ChangeGun(); });
  m_curHeroIcon->SetClick(UIScreens::HeroInfo);
  m_curGunIcon->SetClick(UIScreens::GunInfo);
  findButton("CurrPanel/BtnInfo")->clicks.add([this] {
    UIAttrPanel::Show(StageSystem::GetCurrHero(CurDiff()), StageSystem::GetCurrGun(CurDiff()));
  });

  m_stateScroll->OnScrollToIndex = [this] { OnSelected(); };
  m_stateScroll->OnBeginDragEvent = [this] { OnDragged(); };
  m_stateScroll->OnEnterView = [this](int index) { SetStageVisible(index, true); };
  m_stateScroll->OnOutView = [this](int index) { SetStageVisible(index, false); };

  RefreshCurrSelected();
  RefreshStageIcons();
  // The controls stay hidden until OnSelected knows which of them fit the mission.
  HideMissionControls();
  GameEventCenter::Add(GameEvent::SelectGunChanged, this, &UIFight::RefreshCurrSelected);
  GameEventCenter::Add(GameEvent::SelectHeroChanged, this, &UIFight::RefreshCurrSelected);
  GameEventCenter::Add(GameEvent::OnDifficultChange, this, &UIFight::OnDifficultChange);
  GameEventCenter::Add(GameEvent::PassportRefreshed, this, &UIFight::RefreshPowerText);
  GameEventCenter::Add(GameEvent::PassportRefreshed, this, &UIFight::RefreshSweepRed);
}

EDifficult UIFight::CurDiff() const { return StageSystem::GetCurDifficult(); }

void UIFight::onSwitch(bool isOn, const std::any&) {
  // DoSwitchTo checks this state after its wait, so a scroll that is still pending stops if the
  // player has left the page.
  m_gridStage.setActive(isOn);
  if (!isOn) return HideExtraPanel();
  // `exchange` returns the old value: false on the first visit, which jumps to the mission, and
  // true later, which scrolls there.
  DelaySwitchTo(std::exchange(m_wasShown, true), false);
}

// ---- missions

void UIFight::RefreshStageIcons() {
  for (const auto& stage : m_stageItems) stage->close();
  m_stageItems.clear();
  for (const ItemsDeploy* mission : StageSystem::GetStageList(CurDiff()))
    m_stageItems.push_back(UIMainStageIcon::Create(m_gridStage, mission->id, CurDiff()));
  // Counted before the locked mission is added. With 5 unlocked missions, these have the indices 0
  // to 4 and the locked one has 5.
  m_unlockedCount = static_cast<int>(m_stageItems.size());
  if (m_unlockedCount == 0) return;
  // The table row of the newest mission names the mission that it opens. Without a row or a
  // following mission, the list ends with the unlocked ones.
  const MissionRewardDeploy* newest = MissionRewardDeploy::GetDeploy(m_stageItems.back()->MissionItemId());
  if (newest && newest->openItemId > 0) // the next mission is shown as locked
    m_stageItems.push_back(UIMainStageIcon::Create(m_gridStage, newest->openItemId, CurDiff(), newest->id));
}

std::shared_ptr<UIMainStageIcon> UIFight::SelectedStage() const {
  const int index = m_stateScroll->SelectIndex();
  // Both -1 and the index of the locked mission give null, so callers must check the result.
  return index >= 0 && index < m_unlockedCount ? m_stageItems[static_cast<std::size_t>(index)] : nullptr;
}

int UIFight::GetAutoSelectIndex(bool preferNewest) {
  const auto firstIndexWhere = [this](auto&& wanted) {
    for (int i = 0; i < m_unlockedCount; ++i)
      if (wanted(m_stageItems[static_cast<std::size_t>(i)]->MissionItemId())) return i;
    return -1;
  };
  // An unclaimed reward wins even with `preferNewest`, and the earliest mission that has one is
  // taken first.
  const int claimableIndex =
      firstIndexWhere([this](int mission) { return StageSystem::CheckCanGetFirstReward(mission, CurDiff()); });
  // Without missions the search has found nothing, so this returns -1 and the code below can rely
  // on at least one icon.
  if (claimableIndex >= 0 || m_unlockedCount == 0) return claimableIndex;
  StageStruct* record = StageSystem::GetData(CurDiff());
  const int playedIndex = preferNewest ? -1 : firstIndexWhere([=](int mission) { return mission == record->sel; });
  if (playedIndex >= 0) return playedIndex;
  // Reached with `preferNewest`, or if the stored mission isn't in the list. The newest mission is
  // stored as the selection, so that later calls without `preferNewest` find it.
  record->sel = m_stageItems[static_cast<std::size_t>(m_unlockedCount - 1)]->MissionItemId();
  Player::Save(false);
  return m_unlockedCount - 1;
}

void UIFight::DelaySwitchTo(bool animated, bool preferNewest) {
  DelaySwitchToIdx(animated, GetAutoSelectIndex(preferNewest));
}
void UIFight::DelaySwitchToIdx(bool animated, int index) { DoSwitchTo(animated, index); }
void UIFight::DelaySwitchToSweep(bool animated) {
  // Used if no mission qualifies: the one before the current. The loop doesn't stop at a match, so
  // the last one wins. If missions 0 to 3 are passed and their rewards claimed, the result is 3.
  int index = m_stateScroll->SelectIndex() - 1;
  for (int i = 0; i < m_unlockedCount; ++i) {
    const int mission = m_stageItems[static_cast<std::size_t>(i)]->MissionItemId();
    if (StageSystem::CheckPassed(mission, CurDiff()) && StageSystem::CheckFirstRewardHasGet(mission, CurDiff()))
      index = i;
  }
  DelaySwitchToIdx(animated, index);
}

// Scrolls to a mission one frame later, when the nodes of the previous missions are destroyed.
Task<> UIFight::DoSwitchTo(bool animated, int index) {
  // Hides the list during the wait, because it would otherwise be seen at its old position before
  // it jumps.
  if (!animated) m_stateScroll->node.setOpacity(0);
  co_await frames(1);
  if (disposed) co_return;
  if (!animated) m_stateScroll->node.setOpacity(1);
  // The opacity is restored before this check, so that the list isn't left invisible when the
  // scroll is dropped.
  if (!m_stateScroll->node.shown() || !m_gridStage.active()) co_return;
  // The icons may have been created just before, and the scroll needs their final positions.
  layoutNow(m_stateScroll->node);
  m_stateScroll->SetSelectIndex(index);
  m_stateScroll->ScrollToIndex(index, animated, kScrollTime);
}

void UIFight::SetStageVisible(int index, bool visible) {
  // While nodes of the previous missions still exist, the scroll view can have more children than
  // there are icons.
  if (index < static_cast<int>(m_stageItems.size()))
    m_stageItems[static_cast<std::size_t>(index)]->SetModelVisible(visible);
}

// ---- buttons of the selected mission

void UIFight::OnSelected() {
  HideMissionControls();
  const int selected = m_stateScroll->SelectIndex();
  // With index 3 selected, icon 3 is shown and icons 2 and 4 are left as they are. The others are
  // hidden, which matters after a jump over several missions.
  for (int i = 0; i < m_stateScroll->ChildCount(); ++i)
    if (std::abs(i - selected) != 1)
      SetStageVisible(i, i == selected); // neighbours are still visible while they scroll out
  RefreshArrows();

  const auto stage = SelectedStage();
  // A locked mission gets no controls but the arrow back.
  if (!stage) return;
  stage->AnimateProgress(kScrollTime);
  const int mission = stage->MissionItemId();
  const bool passed = StageSystem::CheckPassed(mission, CurDiff());
  RefreshWords(mission);
  // An unclaimed reward comes first: rematch and sweep are offered only after it is claimed.
  if (passed && !StageSystem::CheckFirstRewardHasGet(mission, CurDiff())) return PopIn(m_btnGetFirstReward->node);
  PopIn((passed ? m_btnRematch : m_btnStart)->node);
  passed ? RefreshSweep() : RefreshSweepTips();
}

void UIFight::OnDragged() {
  for (const Node control : m_missionControls) {
    // Stops the opening animation, which would work against the shrinking if the drag starts
    // early.
    TweenHelper::Kill(control);
    if (control.active())
      TweenHelper::DoScale(control, 0, kHideTime, {.onComplete = [=] { control.setActive(false); }});
  }
}

void UIFight::HideMissionControls() {
  for (const Node control : m_missionControls) {
    // A shrink started by OnDragged would otherwise go on and could deactivate a control that has
    // been shown again since.
    TweenHelper::Kill(control);
    control.setActive(false);
  }
}

void UIFight::PopIn(Node control) {
  control.setActive(true);
  // OnDragged leaves the control at scale 0, so making it active isn't enough to see it.
  UIAniHelper::DoScaleOpenRect(control);
}

void UIFight::RefreshArrows() {
  const int selected = m_stateScroll->SelectIndex();
  if (selected > 0) PopIn(m_btnLeft->node);
  // With 5 unlocked missions, the arrow is missing at index 4 even if a locked mission follows.
  if (selected < m_unlockedCount - 1) PopIn(m_btnRight->node);
}

void UIFight::RefreshWords(int missionItemId) {
  for (const auto& word : m_lstWord) word->close();
  m_lstWord.clear();
  for (const StageSystem::WordInfo& word : StageSystem::GetWords(missionItemId, CurDiff()))
    m_lstWord.push_back(UIMissionWord::Create(m_wordRoot, word.isGood, word.str));
  if (m_lstWord.empty()) return;
  const bool firstRewardClaimed = StageSystem::CheckFirstRewardHasGet(missionItemId, CurDiff());
  // Centres the list of special rules if no reward is shown beside it.
  m_wordRoot.setAnchoredPosition({firstRewardClaimed ? 0 : kWordsXBesideReward, m_wordRoot.anchoredPosition().y});
  PopIn(m_wordRoot);
}

// ---- sweeps

void UIFight::RefreshSweep() {
  if (!ItemsSystem::hasEnoughItem(EModule::Sweep, 1)) return;
  PopIn(m_sweepRoot);
  RefreshSweepRed();
  RefreshPowerText();
}

// Shows a hint that another mission can be swept: its rewards can be collected without a battle.
void UIFight::RefreshSweepTips() {
  if (!ItemsSystem::hasEnoughItem(EModule::Sweep, 1) || !StageSystem::CheckPassAny(CurDiff())) return;
  PopIn(m_sweepTips);
  RefreshSweepRed();
}

void UIFight::RefreshSweepRed() {
  const int cost = SweepSystem::GetCostPower(CurDiff());
  m_btnSweepCost->setText(toText(cost));
  // The price turns red if the stamina is too low. The red dots follow CheckCanSweep instead.
  m_btnSweepCost->color = PowerSystem::GetCurrPower() >= cost ? UIColorHelper::WhiteCs : UIColorHelper::RedCs;
  const bool canSweep = SweepSystem::CheckCanSweep(cost);
  m_btnSweepRed->SetActive(canSweep);
  m_sweepTipsRed->SetActive(canSweep);
}

void UIFight::RefreshPowerText() {
  m_txtPower->setText(formatText("{0}/{1}", PowerSystem::GetCurrPower(), PowerSystem::GetMaxPower()));
}

// ---- hero and gun

void UIFight::RefreshCurrSelected() {
  m_curHeroIcon->Refresh(StageSystem::GetCurrHero(CurDiff()));
  m_curGunIcon->Refresh(StageSystem::GetCurrGun(CurDiff()));
  // With a single hero or gun there is nothing to change to.
  m_btnChangeHero->SetEnable(HeroSystem::GetAllActiveHeroes().size() > 1);
  m_btnChangeGun->SetEnable(GunSystem::GetAllActiveGuns().size() > 1);
}

Task<> UIFight::ChangeHero() {
  // `m_busy` is shared with ChangeGun and ClaimFirstReward. The guard lives until the coroutine
  // ends, waits included, so a click on any of the three buttons is ignored while one of them is
  // at work.
  const BusyGuard guard(m_busy);
  if (!guard) co_return;
  // Read once before the wait, so the choice is stored for the difficulty whose hero was offered.
  const EDifficult difficult = CurDiff();
  const int before = StageSystem::GetCurrHero(difficult);
  const int chosen = co_await UIChangeHero::Show(before);
  if (chosen == before) co_return;
  // The icon isn't updated here: SelectHeroChanged does this through RefreshCurrSelected.
  if (const int ret = StageSystem::RpcChangeCurrHero(chosen, difficult); ret != 1)
    Dbg::LogError(formatText("StageSystem.rpcChangeCurrHero error, ret:{0}", ret));
}

Task<> UIFight::ChangeGun() {
  const BusyGuard guard(m_busy);
  if (!guard) co_return;
  const EDifficult difficult = CurDiff();
  const int before = StageSystem::GetCurrGun(difficult);
  const int chosen = co_await UIChangeGun::Show(before);
  if (chosen == before) co_return;
  if (const int ret = StageSystem::RpcChangeCurrGun(chosen, difficult); ret != 1)
    Dbg::LogError(formatText("StageSystem.rpcChangeCurrGun error, ret:{0}", ret));
}

bool UIFight::EnterSelectedMission() {
  const auto stage = SelectedStage();
  if (!stage) return false;
  // Stored before the battle, so that GetAutoSelectIndex can come back to this mission afterwards.
  StageSystem::GetData(CurDiff())->sel = stage->MissionItemId();
  // Anything but 1 counts as a failure, and the caller then keeps the button's click handler for
  // another try.
  return FightSystem::EnterMission(stage->MissionItemId()) == 1;
}

Task<> UIFight::ClaimFirstReward() {
  const BusyGuard guard(m_busy);
  // This shared pointer keeps the icon object alive during the wait, even if the list is rebuilt
  // meanwhile.
  const auto stage = SelectedStage();
  if (!guard || !stage) co_return;
  const RpcResult result = StageSystem::RpcGetFirstReward(stage->MissionItemId(), CurDiff());
  if (result.Ret != 1) {
    Dbg::LogError(formatText("StageSystem.RpcGetFirstReward error, ret:{0}", result.Ret));
    co_return;
  }
  stage->Refresh();
  co_await UIRewardPanel::Show(result.Rewards);
  // Goes on to the next unclaimed reward, or else to the newest mission. The page can be gone by
  // the time the reward panel is done.
  if (!disposed) DelaySwitchTo(true, true);
}

// ---- events

void UIFight::OnItemChange(const ItemChangeData& data) {
  UIFightBase::OnItemChange(data);
  if (data.item->itemId == static_cast<int>(EValueType::Power)) {
    // Stamina appears in two places: as the player's amount, and in the colour of the sweep price.
    RefreshPowerText();
    RefreshSweepRed();
  }
  const ItemsDeploy* item = ItemsDeploy::GetDeploy(data.item->itemId);
  if (item && (item->category == EItemCategory::Gun || item->category == EItemCategory::Hero)) RefreshCurrSelected();
}

void UIFight::OnDifficultChange() { // each difficulty has its own hero and gun
  RefreshDifficultIcon();
  RefreshCurrSelected();
  // The list must be rebuilt before DelaySwitchTo, which picks an index from `m_stageItems` at
  // once, before its wait.
  RefreshStageIcons();
  HideMissionControls();
  DelaySwitchTo(true, false);
}
