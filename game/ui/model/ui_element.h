// The parts of a window that code reaches: the engine's controls with the game's rules on top. Templates make them,
// each tag its own (<text> a UIText, <button> a UIButton), and windows find them by path.
#pragma once

#include "engine/scene/behaviour.h"
#include "engine/ui/controls.h"
#include "engine/ui/layout.h"

struct UIText;
struct UIImage;

struct UIUtility {
  // Shows and hides by opacity and input alone: what is hidden keeps its place in a layout and all its frames. Showing
  // leaves a part that is just fading as it is.
  static void SetActiveByGroup(engine::Node node, bool active);
};

// What all parts have in common. Their rectangle is `node`.
template<class Base> struct UIPart : Base {
  void SetActive(bool active) { this->node.setActive(active); }
  void SetActiveByGroup(bool active) { UIUtility::SetActiveByGroup(this->node, active); }
};

// Any node of a window, whatever else stands on it.
struct UIElement : UIPart<engine::Behaviour> {
  void Dispose(); // its animations end at once, the node at the end of the frame
  // Called when the node ends, unless the whole lobby does; takes the place of an earlier one.
  void AddDestroyListener(engine::Handler<> listener) { onDestroy_ = std::move(listener); }

  void destroyed() override;

private:
  engine::Handler<> onDestroy_;
};

// <button>. Clicks sound, once its handlers have run.
struct UIButton : UIPart<engine::Button> {
  engine::Ref<UIText> TextField() const; // its label: the first text on it or below
  void setText(std::string_view text);
  void setTextColor(engine::vec4 color);
  engine::Ref<UIImage> bg() const;
  void SetClickScale(bool on); // shrinks a little while it is held
  void SetEnable(bool on);     // off: gray, and deaf to fingers

  void pointerClick(const engine::Finger& finger) override;
};

// <toggle>
struct UIToggle : UIPart<engine::Toggle> {
  void pointerClick(const engine::Finger& finger) override;
};

// <slider>. One that only shows how far something is lets fingers through, so that the list it stands in can be
// dragged.
struct UISlider : UIPart<engine::Slider> {
  bool wantsPress() const override { return interactive; }
  bool wantsDrag() const override { return interactive; }
};

// <input>. Its hint is a text's id.
struct UIInputField : UIPart<engine::InputField> {
  void attached() override;
};

// <row>, <column>, <grid>
struct UIHorizontalLayoutGroup : UIPart<engine::Row> {};
struct UIVerticalLayoutGroup : UIPart<engine::Column> {};
struct UIGridLayoutGroup : UIPart<engine::Grid> {};
