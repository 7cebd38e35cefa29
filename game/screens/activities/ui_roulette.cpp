/*
 * Runs the daily prize wheel and its bonus box. RefreshItems spreads the prizes over the slots,
 * and Spin then shows an ad, asks DailyRouletteSystem for the result and turns the wheel to the
 * slot holding that prize. The result is therefore fixed before the wheel moves. While m_busy is
 * set, OnUpdate leaves the prizes in place, because a new shuffle would move the target during the
 * animation. The box is separate: its progress comes from the number of spins made today.
 */
#include "game/screens/activities/ui_roulette.h"

#include "engine/base/text.h"
#include "engine/scene/tween.h"
#include "game/meta/data/activity_tables.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/data/module.h"
#include "game/meta/progression/daily_roulette_system.h"
#include "game/meta/progression/random_helper.h"
#include "game/meta/shop/ad_system.h"
#include "game/screens/city/city_modules.h"
#include "game/screens/shop/ui_open_box.h"
#include "game/shell/busy_guard.h"
#include "game/shell/dbg.h"
#include "game/shell/time_utils.h"
#include "game/shell/ui_sound.h"
#include "game/ui/model/ui_image.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/motion/icon_hint_ani.h"
#include "game/ui/motion/ui_ani_helper.h"
#include "game/ui/widgets/ui_currency.h"
#include "game/ui/widgets/ui_floating_tips.h"
#include "game/ui/widgets/ui_reward_icon.h"
#include "game/ui/widgets/ui_reward_panel.h"
#include "game/ui/widgets/ui_tips.h"

#include <algorithm>

using namespace engine;

WINDOW(UIRoulette, "UI/Lobby/UIRoulette")
CITY_WINDOW(Roulette, UIRoulette::Show)

namespace {
// The pocket angle is 360 / 8 and must match the size of m_rewardSlots. The full turns add 1800
// degrees, so even slot 0 gets a long spin.
constexpr float kPocketAngle = 45, kFullTurnsAngle = 5 * 360, kSpinTime = 2.5f, kTimerInterval = 0.5f;
}

void UIRoulette::Show() { G::UIManager->ShowWindow<UIRoulette>(UILayer::view); }

void UIRoulette::Bind() {
  m_wheel = findRect("Roulette");
  m_btnSpin = findButton("UIBtnAd");
  m_btnBack = findButton("Bottom/BtnBack");
  // The node names count from 1, so slot 0 belongs to "Pocket 1".
  for (std::size_t i = 0; i < m_rewardSlots.size(); ++i)
    m_rewardSlots[i].node = findRect(formatText("Roulette/Group_Pockets/Pocket {0}/UIRewardIcon", i + 1));
  m_boxHint = findRect("Box/Btn").getOrAdd<IconHintAni>();
  m_btnBack->clicks.add([this] { close(); });
  m_btnSpin->clicks.add([this] { Spin(); });
  findButton("Box/Btn")->clicks.add([this] { OnClickBox(); });
}

void UIRoulette::OnAwake() {
  findText("Text_Title")->setText(ItemsDeploy::GetDeploy(int(EModule::Roulette))->GetName());
  bindWidget<UICurrency>("Currency")->refresh({{int(EValueType::Diamond)}, {int(EValueType::Gold)}});
  Refresh();
  RefreshItems();
  RefreshBox();
  UIAniHelper::DoScaleOpen(m_btnSpin->node);
  UIAniHelper::DoScaleOpen(m_wheel);
  UISound::Play(EUISound::OpenView);
}

void UIRoulette::Refresh() {
  const int left = DailyRouletteSystem::GetToadyLeftCount();
  const int64_t cooldownLeft = DailyRouletteSystem::GetAdCdTime();
  // Besides a free spin and a finished cooldown, this needs exactly one prize per slot. With 7
  // prizes for 8 slots the button stays disabled.
  const bool ready =
      left > 0 && cooldownLeft < 1 && DailyRouletteSystem::GetData().caches.size() == m_rewardSlots.size();
  findText("Left")->setText(formatText(G::R("今日剩余次数:{0}"), left));
  // The countdown appears only if a spin is left to wait for: 75 seconds read 01:15. With no spins
  // left, the normal label returns on a disabled button.
  m_btnSpin->setText(cooldownLeft > 0 && left > 0 ? TimeUtils::FormatTime(cooldownLeft, "mm:ss") : G::R("转动"));
  m_btnSpin->SetEnable(ready && !m_busy);
  findObject("UIBtnAd/RedPoint")->SetActive(ready && !m_busy);
}

void UIRoulette::OnUpdate(float deltaTime) {
  if ((m_updateTimer += deltaTime) < kTimerInterval) return;
  m_updateTimer = 0;
  // The spin button recovers through the Refresh below: after Spin releases m_busy, it is enabled
  // again within about half a second if a spin is ready.
  if (!m_busy) RefreshIfPrizesChanged();
  Refresh();
}

// Updates the wheel and the box if the prizes have changed, for example because a new day has begun.
void UIRoulette::RefreshIfPrizesChanged() {
  if (m_prizes == DailyRouletteSystem::GetData().caches) return;
  RefreshItems();
  RefreshBox();
}

// Turns the wheel back to its start and places the prizes on it at random.
void UIRoulette::RefreshItems() {
  m_wheel.setAngleZ(0);
  // This copy records which prizes the wheel was built from, so that RefreshIfPrizesChanged can
  // detect a new set. The shuffled order is kept apart from it.
  m_prizes = DailyRouletteSystem::GetData().caches;
  const auto prizes = RandomHelper::ShuffleList(m_prizes);
  for (std::size_t i = 0; i < m_rewardSlots.size(); ++i) {
    SlotInfo& slot = m_rewardSlots[i];
    if (slot.icon) slot.icon->close();
    // Slots beyond the end of the list get no prize and no icon.
    slot.Cache = i < prizes.size() ? prizes[i] : nullptr;
    slot.icon = slot.Cache ? UIRewardIcon::Create(slot.node, *slot.Cache->Drop) : nullptr;
  }
}

// ---- daily box

void UIRoulette::RefreshBox() {
  const RouletteStruct& today = DailyRouletteSystem::GetData();
  // An id of 0 or less means there is no box today, and the whole box area is hidden.
  const RouletteBoxDeploy* box = today.boxId > 0 ? RouletteBoxDeploy::GetDeploy(today.boxId) : nullptr;
  findObject("Box")->SetActive(box != nullptr);
  if (!box) return;
  const bool opened = today.bOpen != 0, ready = DailyRouletteSystem::CheckCanOpenBox();
  // At least 1, because the slider divides by it. With 3 spins of 5 the slider stands at 0.6 and
  // the text reads 3/5.
  const int need = std::max(RouletteDeploy::GetDeploy().boxNeed, 1);
  findText("Box/Title")->setText(G::R(box->Name));
  findImage("Box/Btn")->SetSprite(opened ? box->IconOpen : box->IconClose);
  findObject("Box/RedPoint")->SetActive(ready);
  m_boxHint->EnableHint(ready);
  findText("Box/Txt")->setText(opened ? G::R("今日已开启") : "");
  findSlider("Box/Slider")->SetActive(!opened);
  findSlider("Box/Slider")->set(std::min(static_cast<float>(today.todayCt) / static_cast<float>(need), 1.0f));
  findText("Box/Slider/Mask/txt")->setText(formatText("{0}/{1}", today.todayCt, need));
}

void UIRoulette::OnClickBox() {
  const RouletteStruct& today = DailyRouletteSystem::GetData();
  if (!DailyRouletteSystem::CheckCanOpenBox()) {
    // With 5 spins needed and 3 made, the tip asks for 2 more. An opened box gives no tip.
    const int missingSpins = RouletteDeploy::GetDeploy().boxNeed - today.todayCt;
    if (!today.bOpen && missingSpins > 0) UIFloatingTips::Show(formatText(G::R("再转{0}次即可开启"), missingSpins));
    return;
  }
  // Copied before the call, so the effect does not depend on what opening the box does to today's
  // data.
  const std::string effect = RouletteBoxDeploy::GetDeploy(today.boxId)->openEffect;
  const RpcResult result = DailyRouletteSystem::RpcOpenBox();
  if (result.Ret != 1) return Dbg::LogError(formatText("DailyRouletteSystem.RpcOpenBox error, ret: {0}", result.Ret));
  UIOpenBox::Show(result.Rewards, effect);
  RefreshBox();
}

// ---- spinning

Task<> UIRoulette::Spin() {
  // Held through the ad, the animation and the reward panel, so a second spin cannot start in
  // between.
  const BusyGuard guard(m_busy);
  if (!guard) co_return;
  if (DailyRouletteSystem::GetToadyLeftCount() <= 0) co_return UITips::Show(G::R("剩余次数不足"));
  if (co_await AdSystem::ShowAd(EAdScene::Roulette, EAdType::Rewarded) != EAdBackCode::Reward) co_return;
  if (!disposed) RefreshIfPrizesChanged(); // the day may have changed during the ad
  const DailyRouletteSystem::RpcSpinResult result = DailyRouletteSystem::RpcSpin();
  if (result.Ret != 1) co_return;
  if (!disposed) { // the prize is granted even if the window has closed
    Refresh();
    // Compares pointers, so the slots must still hold the same prize objects as the system. If no
    // slot matches, the animation is skipped and the reward is shown directly.
    const auto slot = std::ranges::find(m_rewardSlots, result.Cache, &SlotInfo::Cache);
    if (slot != m_rewardSlots.end()) co_await SpinCoroutine(static_cast<int>(slot - m_rewardSlots.begin()));
  }
  co_await UIRewardPanel::Show(result.Rewards);
  if (disposed) co_return;
  RefreshItems();
  RefreshBox();
}

Task<> UIRoulette::SpinCoroutine(int slot) {
  // The destructor also runs on an early return, so no path leaves the back button disabled. The
  // button may be gone by then, hence the test.
  struct BackButtonLock { // disables the back button while the wheel turns
    Ref<UIButton> button;
    ~BackButtonLock() {
      if (button) button->SetEnable(true);
    }
  } lock{m_btnBack};
  m_btnBack->SetEnable(false);
  UISound::Play(EUISound::ZpStart);
  // Assumes the wheel starts at angle 0, where RefreshItems leaves it. Slot 3 ends at 1800 + 3 *
  // 45 = 1935 degrees.
  const float endAngle = kFullTurnsAngle + kPocketAngle * static_cast<float>(slot);
  for (float time = 0; time < kSpinTime && !disposed; time += frameTime().realStep) {
    const float remaining = 1 - std::min(time / kSpinTime, 1.0f);
    // Cubic slowdown: at half time remaining is 0.5, and the wheel has already covered 1 - 0.125 =
    // 87.5% of the way.
    m_wheel.setAngleZ(endAngle * (1 - remaining * remaining * remaining));
    co_await frames(1);
  }
  if (disposed) co_return;
  // The last frame of the loop falls short of the end, so the exact angle is set here.
  m_wheel.setAngleZ(endAngle);
  UISound::Play(EUISound::ZpEnd);
  co_await waitReal(0.5f);
}
