/*
 * Holds an image at alpha 0 until onHit makes it opaque; OnUpdate then counts down the hold time
 * and fades it out.
 */
#include "game/screens/battle/ui_screen_blood.h"

#include "engine/async/task.h"
#include "game/shell/g.h"
#include "game/ui/model/ui_image.h"
#include "game/ui/model/ui_manager.h"

WINDOW(UIScreenBlood, "UI/Battle/UIScreenBlood")

std::shared_ptr<UIScreenBlood> UIScreenBlood::Show() {
  return G::UIManager->ShowWindow<UIScreenBlood>(UILayer::splash);
}

void UIScreenBlood::Bind() {
  m_image = findImage("");
  m_image->SetAlpha(0);
}

void UIScreenBlood::onHit() {
  // A new hit during the hold or the fade starts the full half second again.
  m_holdTime = 0.5f;
  m_image->SetAlpha(1);
}

// The flash is held in real time, then fades in game time.
void UIScreenBlood::OnUpdate(float dt) {
  if (m_image->Alpha() <= 0) return;
  // The alpha falls by `dt`, so a whole fade takes one second of game time. The lower limit of 0
  // lets the check above end the work.
  if (m_holdTime > 0) m_holdTime -= engine::frameTime().realStep;
  else m_image->SetAlpha(std::max(m_image->Alpha() - dt, 0.0f));
}
