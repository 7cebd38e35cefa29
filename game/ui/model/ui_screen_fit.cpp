/*
 * Centres the anchors of its node and gives it the full screen size, once at creation and again
 * whenever the screen size changes.
 */
#include "game/ui/model/ui_screen_fit.h"

#include "game/shell/screen_scale_helper.h"

using namespace engine;

SCRIPT(UIScreenFit)

void UIScreenFit::created() {
  GameEventCenter::Add(GameEvent::ScreenSizeChange, this, &UIScreenFit::Fit);
  Fit();
}

void UIScreenFit::Fit() {
  node.setAnchors(vec2(0.5f), vec2(0.5f));
  node.setSizeDelta(ScreenScaleHelper::FullSize);
  node.setAnchoredPosition(-ScreenScaleHelper::FullAnchoredPos);
}
