// Controls that react to fingers: buttons, toggles, sliders, input fields, scroll views. A control is on the same node
// as the image that shows it. The game derives its own classes and registers them for the same tags.
#pragma once

#include "engine/async/task.h"
#include "engine/input/input.h"
#include "engine/scene/behaviour.h"
#include "engine/scene/tree.h"

#include <algorithm>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// A list of event handlers, called in the order in which they were added. A handler may change the list: added handlers
// are first called by the next event, removed ones are not called any more.
template<class... Args> class Handlers {
public:
  Handlers() = default;
  Handlers(const Handlers&) {} // cloned controls start without handlers
  Handlers& operator=(const Handlers&) { return *this; }

  const Handler<Args...>& add(Handler<Args...> handler) { return list_.emplace_back(std::move(handler)); }
  void remove(const Handler<Args...>& handler) { std::erase(list_, handler); }
  void clear() { list_.clear(); }
  void set(Handler<Args...> handler) { // replaces all others
    list_.clear();
    if (handler) add(std::move(handler));
  }
  bool empty() const { return list_.empty(); }

  void run(Node owner, Args... args) const {
    const std::vector<Handler<Args...>> snapshot = list_;
    for (const Handler<Args...>& handler : snapshot)
      if (std::find(list_.begin(), list_.end(), handler) != list_.end())
        callFor(owner, "a handler of ", [&] { handler(args...); });
  }

private:
  std::vector<Handler<Args...>> list_;
};

// A finger on the screen, or the pressed mouse button.
struct Finger {
  // Identifies the finger until it is released.
  int id = 0;
  vec2 screenPosition{0}, startPosition{0}; // pixels from the lower left corner: now, and when the finger was pressed
  vec2 uiPosition{0};                       // current position in canvas units
  vec2 uiMovement{0};                       // movement since the last frame, in canvas units
  float heldTime = 0;                       // seconds of real time since the finger was pressed
  float moveTime = 0; // seconds of real time between the last two movements, 0.1 at most; for the speed
  float restTime = 0; // seconds of real time since the last movement
};

// Base of all controls. Gets the events of a finger that is pressed on its node or on a descendant, unless a control
// between them takes these events. A disabled component gets no events. If `interactive` is false here or on an
// ancestor, events still arrive, but have no effect.
struct Control : Component {
  bool interactive = true;
  FIELDS(Control, interactive)

  bool acceptsInput() const; // whether the control and all its ancestors are interactive, and none is being destroyed

  // Whether the control handles presses and drags. A release is reported to the control that got the press.
  virtual bool wantsPress() const { return true; }
  virtual bool wantsDrag() const { return false; }

  virtual void pointerDown(const Finger&) {}
  // Also called when another control starts a drag, or the system cancels the touch.
  virtual void pointerUp(const Finger&) {}
  virtual void pointerClick(const Finger&) {}
  // Called when a finger that may start a drag is pressed. Returns true if this has stopped a fast movement. The finger
  // then presses no button.
  virtual bool dragPossible() { return false; }
  virtual void dragBegin(const Finger&) {}
  virtual void drag(const Finger&) {}
  virtual void dragEnd(const Finger&) {}
};

// <button>
struct Button : Control {
  float press = 1; // scale of the node while the button is pressed
  FIELDS_AFTER(Control, Button, press)

  Handlers<> clicks;

  void pointerDown(const Finger&) override;
  void pointerUp(const Finger&) override;
  void pointerClick(const Finger&) override;
  bool scalesFromCentre() const override { return true; }

private:
  vec3 normalScale_{1}, pressedScale_{1}; // scale of the node before the press and during it
  bool held_ = false;
  int64_t lastClickFrame_ = -1;
};

// <toggle>: shows the node `mark` while it is on. Default: the child "Mark".
struct Toggle : Control {
  Node mark;
  bool on = false;
  FIELDS_AFTER(Control, Toggle, mark, on)

  Handlers<bool> changed;

  void set(bool value); // calls the handlers if the value changes

  void attached() override;
  void pointerClick(const Finger&) override;
};

// <slider>: the node `bar` is filled up to the value, `knob` is placed at it. Default: the children "Fill" and
// "Handle".
struct Slider : Control {
  Node bar, knob;
  float min = 0, max = 1, value = 0;
  FIELDS_AFTER(Control, Slider, bar, knob, min, max, value)

  Handlers<float> changed;

  void set(float value); // Clamps the value to min and max; NaN becomes min. Calls the handlers if the value changes.
  void setRange(float min, float max);

  void attached() override;
  bool wantsDrag() const override { return true; }
  void pointerDown(const Finger& finger) override;
  void drag(const Finger& finger) override;

private:
  void show();
  void follow(const Finger& finger);
};

// <input>: a text field. The child "Text" shows the entered text. The child "Hint" shows `hint` while the field is
// empty.
struct InputField : Control {
  std::string hint;
  bool numbers = false; // digits only
  int most = 0;         // maximum number of characters; 0: no limit
  FIELDS_AFTER(Control, InputField, hint, numbers, most)

  Handlers<std::string_view> changed; // called when the player or code changes the text
  Handlers<std::string_view> entered; // called when the player has finished typing

  const std::string& text() const { return text_; }
  void setText(std::string_view text);
  bool typing() const;
  void setTyping(bool on); // takes the keyboard, even from another field, or releases it

  void attached() override;
  void shownChanged(bool shown) override;
  void pointerClick(const Finger&) override;
  ~InputField() override;

  static void endTypingOutside(Node target); // ends typing if the pressed node is outside the active field
  static void takeTypedInput();              // called once per frame: adds the typed text to the active field

private:
  void take(std::string_view typed);
  void handleKey(Key key, bool control);
  void insert(std::string_view text);
  void show();
  void notifyChange();

  std::string text_;
  std::size_t caret_ = 0; // byte position, always at the start of a character
};

// <scroll>: moves `content` behind `viewport`, which clips it. For paging and the like, derive a class and override the
// drag events.
struct ScrollView : Control {
  Node viewport, content;
  bool horizontal = false, vertical = true;
  bool dragged = true; // whether the player can drag the content; code can always scroll
  bool inertia = true, elastic = true;
  FIELDS_AFTER(Control, ScrollView, viewport, content, horizontal, vertical, dragged, inertia, elastic)

  // Scroll position: 0 to 1 on each axis, from left to right and from bottom to top.
  vec2 position() const;
  void setPosition(vec2 position);
  void stop();                       // ends the inertia of the last drag
  void scrollByWheel(float notches); // scrolls by steps of the mouse wheel; positive is up

  bool wantsPress() const override { return false; }
  bool wantsDrag() const override { return dragged && (horizontal || vertical); }
  bool dragPossible() override;
  void dragBegin(const Finger& finger) override;
  void drag(const Finger& finger) override;
  void dragEnd(const Finger& finger) override;

  void attached() override;
  void shownChanged(bool shown) override;
  std::optional<vec2> preferredSize(float width) override; // returns the size of the content
  // Called in each frame. Applies inertia and the wheel, and moves content back that was pulled past its end.
  void updateMotion(float dt);
  ~ScrollView() override;

private:
  struct ScrollBounds;
  ScrollBounds scrollBounds() const;
  void move(vec2 distance);

  vec2 speed_{0};            // units a second
  float wheelRemaining_ = 0; // distance that the wheel still has to scroll, in units
  bool held_ = false;
};

} // namespace engine
