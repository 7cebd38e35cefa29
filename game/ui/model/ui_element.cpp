/*
 * Adds the game's behaviour to the engine's controls: hiding by opacity, click sounds, translated
 * hints and a listener for destruction. The controls are registered under their template tags, and
 * their overrides call the engine's version for the actual work.
 */
#include "game/ui/model/ui_element.h"

#include "engine/scene/tween.h"
#include "game/shell/dbg.h"
#include "game/shell/g.h"
#include "game/shell/game_init.h"
#include "game/shell/ui_sound.h"
#include "game/ui/model/ui_image.h"
#include "game/ui/model/ui_text.h"

using namespace engine;

KIND("button", UIButton)
KIND("toggle", UIToggle)
KIND("slider", UISlider)
KIND("input", UIInputField)
KIND("row", UIHorizontalLayoutGroup)
KIND("column", UIVerticalLayoutGroup)
KIND("grid", UIGridLayoutGroup)

void UIUtility::SetActiveByGroup(Node node, bool active) {
  if (active) node.setActive(true);
  const bool visible = node.opacity() > 0;
  // A node at opacity 0.4 stays at 0.4 when shown, but hiding it sets 0 at once.
  if (active && visible) return; // the opacity may be animated
  node.setOpacity(active ? 1 : 0);
  node.setTakesInput(active);
  node.setInteractive(active);
}

void UIElement::Dispose() {
  // Animations are stopped first, because the node itself lives on until the frame ends.
  killBelow(node);
  node.destroy();
}

void UIElement::destroyed() {
  // Without a UIManager the lobby is shutting down, and the listener is dropped without being
  // called.
  if (G::UIManager && onDestroy_) onDestroy_();
  onDestroy_ = {};
}

Ref<UIText> UIButton::TextField() const { return node.findBelow<UIText>(true); }
Ref<UIImage> UIButton::bg() const { return node.get<UIImage>(); }

void UIButton::setText(std::string_view text) {
  if (const Ref<UIText> label = TextField()) label->setText(text);
  else Dbg::LogError("button without a text label: " + node.path());
}
void UIButton::setTextColor(vec4 color) {
  // Unlike setText, this ignores a missing label without logging.
  if (const Ref<UIText> label = TextField()) label->color = color;
}

void UIButton::SetClickScale(bool on) { press = on ? 0.96f : 1; }

void UIButton::SetEnable(bool on) {
  if (const Ref<UIImage> image = bg()) image->SetGray(!on);
  setEnabled(on);
}

void UIButton::pointerClick(const Finger& finger) {
  const bool wasUsable = acceptsInput(); // checked first, because a click handler may close the button
  Button::pointerClick(finger);
  if (wasUsable) UISound::Play(EUISound::ButtonClick);
}
void UIToggle::pointerClick(const Finger& finger) {
  const bool wasUsable = acceptsInput();
  Toggle::pointerClick(finger);
  if (wasUsable) UISound::Play(EUISound::ButtonClick);
}

void UIInputField::attached() {
  // The id is replaced before the base class attaches the field. Until GameInit has finished, the
  // hint stays as it is.
  if (GameInit::Inited && !hint.empty()) hint = G::R(hint);
  InputField::attached();
}
