/*
 * Presents the result of a battle and hands the player's choice back to the caller as a task.
 * OnAwake sets up the titles for a win or a loss and starts ShowRewards, which stamps in the
 * reward icons one by one and then reveals the buttons that fit the mode. DoubleReward and
 * ContinueEndless set a flag each. OnDispose turns these flags into the result, so the caller
 * waits until the window is gone.
 */
#include "game/screens/battle/ui_mission_end.h"

#include "engine/base/text.h"
#include "game/meta/data/challenge_tables.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/progression/endless_system.h"
#include "game/meta/progression/fight_system.h"
#include "game/meta/progression/items_system.h"
#include "game/scenes/scene_fight.h"
#include "game/screens/battle/ui_pause.h"
#include "game/screens/battle/watch_ad.h"
#include "game/screens/city/ui_change_gun.h"
#include "game/screens/city/ui_change_hero.h"
#include "game/shell/g.h"
#include "game/shell/hook.h"
#include "game/shell/ui_sound.h"
#include "game/ui/formats/ui_helper.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/motion/ui_ani_helper.h"
#include "game/ui/widgets/ui_reward_icon.h"
#include "game/ui/widgets/ui_tips.h"

#include <algorithm>

using namespace engine;

WINDOW(UIMissionEnd, "UI/Battle/UIMissionEnd")
HOOK(FightScreens::MissionEnd, UIMissionEnd::Show)

namespace {

// Height of a row of rewards. The list grows by one row when the button to double them disappears.
constexpr float kRewardRowHeight = 176;

// Returns the boxes won in a daily challenge. They are shown closed here and opened in the city.
std::vector<ItemStruct> boxesOf(int count) {
  // Box ids count up from 1, so a count of 3 gives the boxes 1, 2 and 3. An id without a row is
  // skipped.
  std::vector<ItemStruct> boxes;
  for (int id = 1; id <= count; ++id)
    if (const DailyChallengeBoxDeploy* box = DailyChallengeBoxDeploy::GetDeploy(id))
      boxes.push_back(ItemsSystem::newStruct(box->fakeItemId, 1));
  return boxes;
}

// Returns whether a hero is new in the endless run. The player then also chooses a gun for him.
bool isNewInRun(int heroItemId) {
  // Without a saved run or an item row the answer is false, and ContinueEndless then passes gun 0.
  // The item's tableId is compared, because the run lists heroes by that id and not by item id.
  const FightStruct* run = EndlessSystem::GetData().mid.get();
  const ItemsDeploy* hero = ItemsDeploy::GetDeploy(heroItemId);
  return run && hero && std::ranges::find(run->ChrList, hero->tableId, &FightChrData::ChrId) == run->ChrList.end();
}

void popUp(Ref<UIButton> button) {
  button->SetActive(true);
  UIAniHelper::DoScaleOpen(button->node);
}

} // namespace

Task<UIMissionEndRet> UIMissionEnd::Show(bool isWin, EChallengeType type, const std::shared_ptr<SceneFight>& fight,
                                         const std::vector<ItemStruct>& rewards) {
  // The window's copy must share its state with this one, which is gone when Show returns, or the
  // task would never complete.
  const CompletionSource<UIMissionEndRet> result;
  G::UIManager->ShowWindow<UIMissionEnd>(UILayer::view, isWin, type, fight, rewards, result);
  return result.task();
}

void UIMissionEnd::Bind() {
  m_rewardGrid = findObject("List/Viewport/Content");
  m_btnAdDouble = findButton("UIBtnAd");
  m_btnBack = findButton("BtnBack");
  m_btnAttr = findButton("BtnAttr");
  m_btnMidSave = findButton("BtnSave");
  m_btnContinue = findButton("BtnContinue");
  m_btnAdDouble->clicks.set([this] { return DoubleReward(); });
  m_btnContinue->clicks.set([this] { return ContinueEndless(); });
  for (const Ref<UIButton>& button : {m_btnBack, m_btnMidSave}) button->clicks.set([this] { close(); });
  for (const Ref<UIButton>& button : {m_btnAdDouble, m_btnBack, m_btnAttr, m_btnMidSave, m_btnContinue})
    button->SetActive(false);
}

void UIMissionEnd::OnAwake(bool isWin, EChallengeType type, const std::shared_ptr<SceneFight>& fight,
                           const std::vector<ItemStruct>& rewards, const CompletionSource<UIMissionEndRet>& result) {
  m_isWin = isWin;
  m_type = type;
  m_result = result;
  findObject("TitleSuccess")->SetActive(isWin);
  // a won endless stage shows the night instead of the sunrise
  findObject("TitleSuccess/Night")->SetActive(type == EChallengeType::Endless);
  findObject("TitleFail")->SetActive(!isWin);
  findText("bestRecord")
      ->setText(formatText(G::R("累计击杀:{0}"), UIHelper::doTransNumTo_K_M(fight->m_runtime().Kills)));
  // The weak pointer keeps this handler from holding the finished battle alive. Once the battle is
  // gone, a click does nothing.
  m_btnAttr->clicks.set([weakFight = std::weak_ptr(fight)] {
    if (const auto fight = weakFight.lock()) UIPause::Show(fight, true);
  });
  Sound::StopMusic();
  UISound::Play(isWin ? EUISound::MissionWin : EUISound::MissionFailed);
  if (isWin) UIAniHelper::PlayEffect("RewardEffect", findRect("effectSlot"));
  ShowRewards(type == EChallengeType::Daily ? boxesOf(fight->m_runtime().DailyBox) : rewards);
}

void UIMissionEnd::OnDispose() {
  FightSystem::CacheMissionReward.clear(); // rewards can't be doubled any more
  // The flags belong to different modes: doubling is offered after a normal mission, continuing
  // after an endless stage. Closing with Back or Save alone gives None.
  m_result.set(m_endlessContinue ? UIMissionEndRet::EndlessContinue
               : m_clickAd       ? UIMissionEndRet::ClickAd
                                 : UIMissionEndRet::None);
}

// The list is taken by value because this coroutine goes on after OnAwake has returned, when a
// reference to the caller's rewards might no longer be valid.
Task<> UIMissionEnd::ShowRewards(std::vector<ItemStruct> rewards) {
  for (const char* frame : {"Plate", "TitleReward"}) findObject(frame)->SetActive(!rewards.empty());
  const bool completed = co_await m_rewardIcons.Fill(m_rewardGrid, rewards,
                                                     [grid = m_rewardGrid->node](const ItemStruct& reward) {
                                                       UISound::Play(EUISound::RewardStamp);
                                                       return UIRewardIcon::Create(grid, reward);
                                                     },
                                                     {.ani = EAniList::Stamp, .waitTime = 400});
  // If the icons weren't all shown, no button is revealed.
  if (!completed) co_return;
  // A won endless stage offers just saving or continuing, so this branch returns before the Back
  // and attribute buttons.
  if (m_isWin && m_type == EChallengeType::Endless) {
    popUp(m_btnMidSave);
    popUp(m_btnContinue);
    co_return;
  }
  if (m_isWin && m_type == EChallengeType::None && !rewards.empty()) {
    popUp(m_btnAdDouble);
    co_await wait(1);
    // The window may have been closed during the wait, and its buttons must not be used then.
    if (disposed) co_return;
  }
  popUp(m_btnAttr);
  popUp(m_btnBack);
}

Task<> UIMissionEnd::DoubleReward() {
  // If this returns false nothing has changed yet, so the button stays and the player can try
  // again.
  if (!co_await WatchAd(*this, EAdScene::MissionEnd)) co_return;
  m_btnAdDouble->SetActive(false);
  m_clickAd = true;
  for (const Node node : {findRect("Plate"), findRect("List")}) node.setSize(node.size() + vec2(0, kRewardRowHeight));
  // The doubling has to come before the cache is cleared, because an empty cache leaves nothing to
  // double.
  const std::vector<ItemStruct> drops = FightSystem::RpcDoubleMissionReward();
  FightSystem::CacheMissionReward.clear();
  for (const ItemStruct& drop : drops) {
    const auto icon = UIRewardIcon::Create(m_rewardGrid->node, drop, {}, UIRewardIcon::AtFront);
    // A true result ends the loop, and the remaining drops get no icon.
    if (co_await UIAniHelper::WaitListItemAni(icon, m_rewardGrid, EAniList::Stamp, 200)) co_return;
  }
}

Task<> UIMissionEnd::ContinueEndless() {
  // As a local object the lock lasts across the awaits below and is released on each way out.
  const InputLock lock(*this);
  const int hero = co_await UIChangeHero::Show(EndlessSystem::GetCurHero(), true, false, true);
  int gun = 0;
  if (isNewInRun(hero)) gun = co_await UIChangeGun::Show(EndlessSystem::GetCurGun(), true, true);
  if (EndlessSystem::IsAdDue(EndlessSystem::GetData().curr))
    co_await AdSystem::RaceInterstitial(EAdScene::InterEndless);
  if (disposed) co_return;
  const int code = EndlessSystem::ContinueEndless(hero, gun);
  // Code 1 means success. With another code the window stays open with a message, and the player
  // can press the button again.
  if (code != 1) co_return UITips::Show(formatText(G::R("未知错误, 错误码:{0}"), code));
  // The flag must be set before closing, because OnDispose reads it to choose the result.
  m_endlessContinue = true;
  close();
}
