// What a finger can do in windows: buttons, toggles, sliders, input fields, scroll views. Each stands on a node beside
// the image that shows it; the game derives its own classes from these and registers them for the same tags.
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

// Handlers in the order in which they were added. They may add, remove and replace handlers of the same list while they
// run: new ones are called from the next time on, removed ones no more.
template<class... Args> class Handlers {
public:
  Handlers() = default;
  Handlers(const Handlers&) {} // a copied control starts without
  Handlers& operator=(const Handlers&) { return *this; }

  const Handler<Args...>& add(Handler<Args...> handler) { return list_.emplace_back(std::move(handler)); }
  void remove(const Handler<Args...>& handler) { std::erase(list_, handler); }
  void clear() { list_.clear(); }
  void set(Handler<Args...> handler) { // in place of all others
    list_.clear();
    if (handler) add(std::move(handler));
  }
  bool empty() const { return list_.empty(); }

  void run(Node owner, Args... args) const {
    const std::vector<Handler<Args...>> now = list_;
    for (const Handler<Args...>& handler : now)
      if (std::find(list_.begin(), list_.end(), handler) != list_.end())
        callFor(owner, "a handler of ", [&] { handler(args...); });
  }

private:
  std::vector<Handler<Args...>> list_;
};

// A pressed finger as controls see it.
struct Finger {
  int id = 0;
  vec2 screen{0}, start{0}; // pixels from the lower left corner, now and when it went down
  vec2 at{0};               // in units of the UI
  vec2 moved{0};            // since the last frame, in units of the UI
  float held = 0;           // seconds of real time
  float took = 0;           // seconds of real time for the last movement: several frames may share one report of it
};

// Gets the events of the fingers that go down on its node, or below it on nothing that wants them itself. Only what is
// enabled gets any; `interactive` and the groups above decide whether its handlers run.
struct Control : Component {
  bool interactive = true;
  FIELDS(Control, interactive)

  bool acceptsInput() const; // it and all groups above are interactive, and none is about to go

  // Wanted events; a finger's up goes where its down went.
  virtual bool wantsPress() const { return true; }
  virtual bool wantsDrag() const { return false; }

  virtual void pointerDown(const Finger&) {}
  virtual void pointerUp(const Finger&) {} // also when the system took the finger away
  virtual void pointerClick(const Finger&) {}
  virtual void dragPossible() {} // a finger is down that may begin one
  virtual void dragBegin(const Finger&) {}
  virtual void drag(const Finger&) {}
  virtual void dragEnd(const Finger&) {}
};

// <button>
struct Button : Control {
  float press = 1; // scale while it is held
  FIELDS_AFTER(Control, Button, press)

  Handlers<> clicks;

  void pointerDown(const Finger&) override;
  void pointerUp(const Finger&) override;
  void pointerClick(const Finger&) override;
  bool scalesFromCentre() const override { return true; }

private:
  vec3 scale_{1}, pressed_{1}; // before and while it is held
  bool held_ = false;
  int64_t lastClickFrame_ = -1; // the frame
};

// <toggle>: `mark` is shown while it is on; without one it is the child "Mark".
struct Toggle : Control {
  Node mark;
  bool on = false;
  FIELDS_AFTER(Control, Toggle, mark, on)

  Handlers<bool> changed;

  void set(bool on); // runs the handlers when it changes

  void attached() override;
  void pointerClick(const Finger&) override;
};

// <slider>: `bar` ends and `knob` stands at the value; without them they are the children "Fill" and "Handle".
struct Slider : Control {
  Node bar, knob;
  float min = 0, max = 1, value = 0;
  FIELDS_AFTER(Control, Slider, bar, knob, min, max, value)

  Handlers<float> changed;

  void set(float value); // between min and max; not a number counts as min; runs the handlers when it changes
  void setRange(float min, float max);

  void attached() override;
  bool wantsDrag() const override { return true; }
  void pointerDown(const Finger& finger) override;
  void drag(const Finger& finger) override;

private:
  void show();
  void follow(const Finger& finger);
};

// <input>: the text stands in the child "Text", the hint in "Hint".
struct InputField : Control {
  std::string hint;
  bool numbers = false; // digits only
  int most = 0;         // characters; 0 is without limit
  FIELDS_AFTER(Control, InputField, hint, numbers, most)

  Handlers<std::string_view> changed; // by the player or by code
  Handlers<std::string_view> entered; // the player is done

  const std::string& text() const { return text_; }
  void setText(std::string_view text);
  bool typing() const;
  void setTyping(bool on); // takes the keyboard, from another field if need be

  void attached() override;
  void shownChanged(bool shown) override;
  void pointerClick(const Finger&) override;
  ~InputField() override;

  static void endTypingOutside(Node target); // a finger elsewhere ends the typing
  static void takeTypedInput(); // the field that has the keyboard takes what was typed since the last frame

private:
  void take(std::string_view typed);
  void handleKey(Key key, bool control);
  void insert(std::string_view text);
  void show();
  void notifyChange();

  std::string text_;
  std::size_t caret_ = 0; // in bytes, before a character
};

// <scroll>: its content moves behind the viewport, which cuts it off. Pages and the like are written in a class of the
// game around the drag's hooks.
struct ScrollView : Control {
  Node viewport, content;
  bool horizontal = false, vertical = true;
  bool dragged = true; // by the player; code scrolls always
  bool inertia = true, elastic = true;
  FIELDS_AFTER(Control, ScrollView, viewport, content, horizontal, vertical, dragged, inertia, elastic)

  // 0 to 1 on each axis, from left to right and from bottom to top.
  vec2 position() const;
  void setPosition(vec2 position);
  void stop();                       // ends what is left of the player's swing
  void scrollByWheel(float notches); // by the mouse's wheel; up is positive

  bool wantsPress() const override { return false; }
  bool wantsDrag() const override { return dragged && (horizontal || vertical); }
  void dragPossible() override { stop(); }
  void dragBegin(const Finger& finger) override;
  void drag(const Finger& finger) override;
  void dragEnd(const Finger& finger) override;

  void attached() override;
  std::optional<vec2> preferredSize(float width) override; // one without a size is as large as its content
  void updateMotion(float dt); // each frame: what the player's swing and the elastic ends do
  ~ScrollView() override;

private:
  struct ScrollBounds;
  ScrollBounds scrollBounds() const;
  void move(vec2 by);

  vec2 speed_{0};            // units a second
  float wheelRemaining_ = 0; // units that the wheel still moves it up
  bool held_ = false;
};

} // namespace engine
