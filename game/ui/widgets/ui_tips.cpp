/*
 * Shows one toast at a time. Show closes the previous toast and opens a new one, OnAwake moves it
 * in, and OnUpdate counts the time and moves it out again. The toast closes itself at the end of
 * that last movement.
 */
#include "game/ui/widgets/ui_tips.h"

#include "game/shell/g.h"
#include "game/shell/hook.h"
#include "game/shell/player_prompts.h"
#include "game/shell/ui_sound.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/motion/tween_helper.h"

using namespace engine;

// Messages that arrive this way use the defaults of Show: a red toast that stays for 2 seconds.
HOOK(PlayerPrompts::ShowMessage, [](std::string_view text) { UITips::Show(text); })

WINDOW(UITips, "UI/Lobby/UITips")

namespace {
constexpr float kShownY = 350, kHiddenY = 1000; // height above the middle of the screen
} // namespace

void UITips::Show(std::string_view text, float time, bool bSuccess) {
  if (!G::UIManager) return log(Log::Info, text);
  // `inst` is a weak pointer, so it yields nothing if the last toast has already been destroyed.
  if (const auto last = inst.lock()) last->close();
  inst = G::UIManager->ShowWindow<UITips>(UILayer::tips, text, time, bSuccess);
}

void UITips::Bind() {
  m_greenRoot = findObject("Green");
  m_redRoot = findObject("Red");
  m_textGreen = findText("Green/Text");
  m_textRed = findText("Red/Text");
}

void UITips::OnAwake(std::string_view text, float time, bool bSuccess) {
  m_contTime = time;
  m_greenRoot->SetActive(bSuccess);
  m_redRoot->SetActive(!bSuccess);
  (bSuccess ? m_textGreen : m_textRed)->setText(text);
  UISound::Play(bSuccess ? EUISound::TipsSuccess : EUISound::TipsError);
  // The fade needs a transparent start; otherwise the toast would be visible at once.
  root->node.setOpacity(0);
  TweenHelper::DoFade(root->node, 1, 0.4f);
  TweenHelper::DoAnchorPosY(root->node, kShownY, 0.2f);
}

void UITips::OnUpdate(float deltaTime) {
  // The timer also covers the entry. With a time of 2, the exit starts in the first frame after 2
  // seconds and ends 0.6 seconds later. m_leaving keeps the exit from starting again in each frame
  // until then.
  if (m_leaving || (m_timer += deltaTime) <= m_contTime) return;
  m_leaving = true;
  TweenHelper::DoFade(root->node, 0, 0.2f);
  TweenHelper::DoAnchorPosY(root->node, kHiddenY, 0.6f, {.onComplete = [this] { close(); }});
}
