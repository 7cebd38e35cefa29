/*
 * Presents a new level in a window that waits its turn in the UI queue. OnAwake starts three
 * independent coroutines: the star drops, the rewards appear one by one, and the buttons follow
 * after a computed time. Either button leads to Claim, directly or after an ad, which closes the
 * window and requests the rewards. Disposing of the window completes m_closed and thereby ends the
 * queue entry.
 */
#include "game/screens/city/ui_level_up.h"

#include "engine/base/text.h"
#include "game/meta/progression/level_system.h"
#include "game/meta/shop/ad_system.h"
#include "game/shell/busy_guard.h"
#include "game/shell/g.h"
#include "game/shell/hook.h"
#include "game/shell/ui_sound.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/motion/tween_helper.h"
#include "game/ui/motion/ui_ani_helper.h"
#include "game/ui/widgets/ui_reward_icon.h"
#include "game/ui/widgets/ui_reward_panel.h"

using namespace engine;

WINDOW(UILevelUp, "UI/Lobby/UILevelUp")
HOOK(LevelSystem::ShowLevelUp, UILevelUp::ShowInQueue)

namespace {
// Seconds until the first reward, between two rewards, and from the last reward to the buttons.
constexpr float kStarTime = 0.5f, kRewardInterval = 0.2f, kButtonDelay = 0.4f;
} // namespace

void UILevelUp::ShowInQueue(int level, const std::vector<ItemStruct>& rewards) {
  if (!G::UIManager) return; // no windows, for example in tools
  // Captures by value, as the entry may run long after the caller's rewards are gone.
  G::UIManager->AddToQueue([=]() -> Task<> {
    const CompletionSource<> closed;
    // If no window opens, nothing would ever complete the source, and the entry would wait
    // forever. Otherwise OnDispose sets it through the window's copy.
    if (!G::UIManager->ShowWindow<UILevelUp>(UILayer::viewTop, level, rewards, closed)) closed.set();
    co_await closed;
  });
}

void UILevelUp::Bind() {
  m_levelMark = findObject("LevelMark");
  m_txtLevel = findText("LevelMark/Lv");
  m_grid = findObject("List/Viewport/Content");
  m_btnGrid = findObject("BtnGrid");
  findButton("BtnGrid/UIBtnOk")->clicks.add([this] {
    // Ignores the tap while an ad is pending, so the rewards can't be claimed twice. The check
    // isn't in Claim, because the ad path calls it with m_busy still set.
    if (!m_busy) Claim(false);
  });
  findButton("BtnGrid/UIBtnAd")->clicks.add([this] { ClaimDoubleForAd(); });
}

void UILevelUp::OnAwake(int level, const std::vector<ItemStruct>& rewards, const CompletionSource<>& closed) {
  m_closed = closed;
  m_level = level;
  m_rewards = rewards;
  UISound::Play(EUISound::LevelUp);
  findText("Title/Text")->setText(G::R("等级提升"));
  findText("TopAttr/Title")->setText(G::R("获得奖励"));
  findButton("BtnGrid/UIBtnOk")->setText(G::R("领取"));
  findButton("BtnGrid/UIBtnAd")->setText(G::R("双倍领取"));
  m_txtLevel->setText(toText(level));
  m_btnGrid->SetActive(false);
  DropStar();
  StampRewards();
  ShowButtons(); // a separate coroutine, so that the window can be closed even if another animation fails
}

// Drops the star into the screen, lets it swing, then shows the level on it.
Task<> UILevelUp::DropStar() {
  constexpr float kStartHeight = 1000, kDropTime = 0.25f, kSwingTime = 1;
  const Node star = m_levelMark->node;
  // The resting place from the layout has to be read before the star is moved up, as the drop ends
  // there.
  const vec2 position = star.anchoredPosition();
  star.setAnchoredPosition(position + vec2(0, kStartHeight));
  m_txtLevel->SetActive(false);
  TweenHelper::DoAnchorPos(star, position, kDropTime);
  // Waits as long as the drop takes, so that the swing and the level start on landing.
  co_await waitReal(kDropTime);
  if (disposed) co_return;
  TweenHelper::DoPunchRotation(star, {0, 0, 6}, kSwingTime, 2, 1);
  m_txtLevel->SetActive(true);
  UIAniHelper::DoScaleOpen(m_txtLevel->node);
}

Task<> UILevelUp::StampRewards() {
  co_await wait(kStarTime);
  if (disposed) co_return;
  UIAniHelper::PlayEffect("RewardEffect", findObject("effectSlot")->node);
  for (const ItemStruct& reward : m_rewards) {
    const auto icon = UIRewardIcon::Create(m_grid->node, reward, {}, UIRewardIcon::WithUnlockText);
    UISound::Play(EUISound::RewardStamp);
    // Takes the interval in milliseconds, here 200, and thus spaces the rewards. The result tells
    // whether the window was closed meanwhile; then no more icons may be added.
    const bool closed =
        co_await UIAniHelper::WaitListItemAni(icon, m_grid, EAniList::Stamp, static_cast<int>(kRewardInterval * 1000));
    if (closed) co_return;
  }
}

Task<> UILevelUp::ShowButtons() {
  // Repeats the timing of StampRewards instead of waiting for it: three rewards give 0.5 + 3 * 0.2
  // + 0.4 = 1.5 seconds.
  co_await wait(kStarTime + kRewardInterval * static_cast<float>(m_rewards.size()) + kButtonDelay);
  if (disposed) co_return;
  m_btnGrid->SetActive(true);
  UIAniHelper::DoScaleOpen(m_btnGrid->node);
}

Task<> UILevelUp::ClaimDoubleForAd() {
  const BusyGuard guard(m_busy);
  if (!guard) co_return;
  // Any other outcome of the ad claims nothing. The guard then frees m_busy, and both buttons work
  // again.
  if (co_await AdSystem::ShowAd(EAdScene::LevelUp, EAdType::Rewarded) == EAdBackCode::Reward) Claim(true);
}

void UILevelUp::Claim(bool doubled) {
  close();
  UIRewardPanel::Show(LevelSystem::rpcGetRewards(m_level, doubled));
}
