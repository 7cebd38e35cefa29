/*
 * Runs the opening on a real-time schedule: a looping sound for the first 1.5 seconds, then a
 * second sound, and Finish at 2.5 seconds. A tap on the dimmed area can call Finish earlier, so
 * the timer and the tap compete to end the window. m_finished lets only the first of them close it
 * and show the rewards, and OnDispose stops a loop that a tap cut short.
 */
#include "game/screens/shop/ui_open_box.h"

#include "engine/scene/loop.h"
#include "engine/scene/template.h"
#include "game/shell/g.h"
#include "game/shell/hook.h"
#include "game/shell/ui_sound.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_screens.h"
#include "game/ui/widgets/ui_reward_panel.h"

#include <utility>

using namespace engine;

WINDOW(UIOpenBox, "UI/Lobby/UIOpenBox")
HOOK(UIScreens::OpenBox, UIOpenBox::Show)

namespace {
// Seconds. Taps in the first kIgnoreTapsTime are ignored, because the player may have tapped the box twice.
constexpr float kOpenTime = 1.5f, kEndTime = 2.5f, kIgnoreTapsTime = 0.5f;
constexpr float kEffectScale = 4;
} // namespace

void UIOpenBox::Show(const std::vector<ItemStruct>& rewards, const std::string& templateUrl) {
  G::UIManager->ShowWindow<UIOpenBox>(UILayer::viewTop, rewards, templateUrl);
}

void UIOpenBox::Bind() {
  findButton("Dimed")->clicks.add([this] {
    if (Loop::realTime() - m_openedAt > kIgnoreTapsTime) Finish();
  });
}

void UIOpenBox::OnAwake(const std::vector<ItemStruct>& rewards, const std::string& templateUrl) {
  m_rewards = rewards;
  m_openedAt = Loop::realTime();
  Play();
  // Cuts off the extension: "Fx/Box.prefab" becomes "Fx/Box". Without a dot, rfind returns npos
  // and substr keeps the whole text.
  const std::string url = templateUrl.substr(0, templateUrl.rfind('.'));
  if (const Node effect = cloneTemplate(url, root->node)) effect.setLocalScale(kEffectScale);
}

Task<> UIOpenBox::Play() {
  UISound::PlayLoop(EUISound::OpenBox1);
  m_soundLooping = true;
  co_await waitReal(kOpenTime);
  if (m_finished) co_return;
  StopLoop();
  UISound::Play(EUISound::OpenBox2);
  co_await waitReal(kEndTime - kOpenTime);
  Finish();
}

void UIOpenBox::StopLoop() {
  if (std::exchange(m_soundLooping, false)) UISound::StopLoop(EUISound::OpenBox1);
}

void UIOpenBox::Finish() {
  if (disposed || std::exchange(m_finished, true)) return;
  close();
  UIRewardPanel::Show(m_rewards);
}

void UIOpenBox::OnDispose() { StopLoop(); }
