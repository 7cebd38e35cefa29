// Controls of windows: the engine's controls with the game's sounds, texts and helper functions. Templates create them
// by tag (<text> a UIText, <button> a UIButton), windows find them by path.
#pragma once

#include "engine/scene/behaviour.h"
#include "engine/ui/controls.h"
#include "engine/ui/layout.h"

struct UIText;
struct UIImage;

struct UIUtility {
  // Shows or hides a node by its opacity and input. Unlike with setActive(false), a hidden node keeps its place in the
  // layout and is still updated. Showing a node that is fading doesn't change its opacity.
  static void SetActiveByGroup(engine::Node node, bool active);
};

// Adds common functions to a control of the engine.
template<class Base> struct UIPart : Base {
  void SetActive(bool active) { this->node.setActive(active); }
  void SetActiveByGroup(bool active) { UIUtility::SetActiveByGroup(this->node, active); }
};

// Any node of a window, for code that needs no specific control.
struct UIElement : UIPart<engine::Behaviour> {
  void Dispose(); // stops all animations immediately and destroys the node at the end of the frame
  // Sets the listener that is called when the node is destroyed, unless the whole lobby shuts down. Replaces the
  // previous one.
  void AddDestroyListener(engine::Handler<> listener) { onDestroy_ = std::move(listener); }

  void destroyed() override;

private:
  engine::Handler<> onDestroy_;
};

// <button>. Plays a click sound after its click handlers.
struct UIButton : UIPart<engine::Button> {
  engine::Ref<UIText> TextField() const; // the label: the first text on the node or below it
  void setText(std::string_view text);
  void setTextColor(engine::vec4 color);
  engine::Ref<UIImage> bg() const; // the image of the button itself
  void SetClickScale(bool on);     // whether the button shrinks a little while pressed
  void SetEnable(bool on);         // a disabled button is gray and ignores input

  void pointerClick(const engine::Finger& finger) override;
};

// Created by the tag <toggle>.
struct UIToggle : UIPart<engine::Toggle> {
  void pointerClick(const engine::Finger& finger) override;
};

// <slider>. Sliders that only display a value ignore input, so that the list around them can be dragged.
struct UISlider : UIPart<engine::Slider> {
  bool wantsPress() const override { return interactive; }
  bool wantsDrag() const override { return interactive; }
};

// <input>. Its `hint` is a text id.
struct UIInputField : UIPart<engine::InputField> {
  void attached() override;
};

// Created by the tags <row>, <column> and <grid>.
struct UIHorizontalLayoutGroup : UIPart<engine::Row> {};
struct UIVerticalLayoutGroup : UIPart<engine::Column> {};
struct UIGridLayoutGroup : UIPart<engine::Grid> {};
