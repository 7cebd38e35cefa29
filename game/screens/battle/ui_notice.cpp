/*
 * Shows one banner at a time, with a looping beep, and closes it after 2.2 seconds. Show closes
 * the previous notice before it opens the next. The loop is shared by all notices, so OnDispose
 * looks at inst to decide whether it may stop the sound.
 */
#include "game/screens/battle/ui_notice.h"

#include "game/shell/g.h"
#include "game/shell/ui_sound.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/motion/ui_ani_helper.h"

using namespace engine;

WINDOW(UINotice, "UI/Battle/UINotice")

void UINotice::Show(std::string_view text) {
  if (const auto last = inst.lock()) last->close();
  inst = G::UIManager->ShowWindow<UINotice>(UILayer::tips, text);
}

void UINotice::Bind() {
  m_root = findObject("Root");
  m_text = findText("Root/Text");
}

void UINotice::OnAwake(std::string_view text) {
  m_text->setText(text);
  UIAniHelper::DoScaleOpen(m_root->node);
  UISound::PlayLoop(EUISound::Beep);
  Blink();
  CloseAfterDelay();
}

void UINotice::Blink() const {
  const Node banner = m_root->node;
  // Fades from the current opacity to 0.6 in half a second and back again, over and over.
  play(banner,
       {{.seconds = 0.5f,
         .ease = {Curve::Quad, Side::InOut},
         .step = blend([=] { return banner.opacity(); }, [=](float opacity) { banner.setOpacity(opacity); }, 0.6f)}},
       {.repeat = Repeat::BackAndForth});
}

Task<> UINotice::CloseAfterDelay() {
  co_await wait(2.2f);
  close();
}

// Stops the beep only if no newer notice uses it.
void UINotice::OnDispose() {
  // An empty pointer means that no notice is left, and a pointer to this one means that no other
  // has taken over. In both cases the beep ends. Otherwise the newer notice still needs it.
  const auto newest = inst.lock();
  if (!newest || newest.get() == this) UISound::StopLoop(EUISound::Beep);
}
